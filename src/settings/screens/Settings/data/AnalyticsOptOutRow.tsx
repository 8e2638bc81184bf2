/*
 * Toggles this browser's opt-out from page analytics and tells whether the browser kept the
 * choice.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { isVisualBehaviorOptedOut, setVisualBehaviorOptOut } from '#shell/visual-behavior/opt-out.ts';
import { SettingRow } from '../SettingRow.tsx';

/** Where people click and how far they scroll, without names: for this browser it can be switched off. */
export function AnalyticsOptOutRow() {
  // The function itself is passed, so the stored choice is read once on mount and not on each
  // render.
  const [isOff, setOff] = useState(isVisualBehaviorOptedOut);
  const [isRefused, setRefused] = useState(false);

  function toggle() {
    // The shown state flips only after the new choice was kept. A refusal leaves the button as it
    // was and replaces the status line with an alert; a later success clears it.
    const isKept = setVisualBehaviorOptOut(!isOff);
    setRefused(!isKept);
    if (isKept) setOff(!isOff);
  }

  return (
    <>
      <SettingRow
        label="匿名页面体验分析"
        description="仅教师 Web 白名单页面；采集匿名、采样、归一化的点击网格与滚动摘要，不读取账号、学生、DOM 或原始坐标。"
      >
        <Button variant="secondary" size="sm" onClick={toggle}>
          {isOff ? '重新开启采集' : '关闭采集'}
        </Button>
      </SettingRow>
      {isRefused ? (
        <p role="alert" className="text-bad text-note">
          浏览器未允许保存此偏好，请检查本地存储设置后重试。
        </p>
      ) : (
        <p role="status" className="text-ink-3 text-note">
          {isOff ? '当前浏览器已关闭此项采集。' : '当前浏览器允许此项匿名采集；关闭后立即停止待发送数据。'}
        </p>
      )}
    </>
  );
}
