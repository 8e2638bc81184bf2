import type { MicFailure } from './mic.ts';
import { element, setText } from './page.ts';

interface GuideCopy {
  title: string;
  description: string;
  steps: string[];
}

export const MIC_GUIDE_COPY: Record<MicFailure, GuideCopy> = {
  permission: {
    title: '需要麦克风权限',
    description: '浏览器阻止了当前页面访问麦克风。按下面步骤允许后，再点击“重新尝试”。',
    steps: [
      '点击地址栏左侧的网站权限图标。',
      '若此前误选过“阻止”，先点“重置权限”，再把“麦克风”设置为“允许”。',
      '如果系统仍拦截，请在系统设置的“隐私与安全性 → 麦克风”中允许浏览器或 Kelvo。',
    ],
  },
  missing: {
    title: '没有检测到麦克风',
    description: '当前设备没有提供可用的麦克风。连接麦克风并确认系统已识别后，再重新尝试。',
    steps: [
      '检查麦克风或耳机是否已经连接并打开。',
      '确认系统声音设置中选择了正确的输入设备。',
      '回到本页面点击“重新尝试”，让浏览器重新检测设备。',
    ],
  },
  busy: {
    title: '麦克风正在使用中',
    description: '其他程序正在占用麦克风。关闭占用它的程序后，再重新尝试。',
    steps: ['关闭会议、录音或其他正在使用麦克风的程序。', '确认麦克风指示灯恢复空闲后，点击“重新尝试”。'],
  },
  unsupported: {
    title: '当前环境不支持麦克风',
    description: '当前浏览器或页面环境不支持麦克风采集，请使用最新版 Chrome、Edge 或 Kelvo Windows 大屏版。',
    steps: [
      '请使用最新版 Chrome、Edge，或 Kelvo Windows 大屏版。',
      '确认页面地址使用 HTTPS 或运行在本机安全环境中。',
      '切换环境后回到本页面，再点击“重新尝试”。',
    ],
  },
  unknown: {
    title: '暂时无法访问麦克风',
    description: '浏览器没有返回明确原因。请检查设备和网站权限，再重新尝试。',
    steps: [
      '检查麦克风是否连接，并确认系统输入设备选择正确。',
      '点击地址栏左侧的网站权限图标，将“麦克风”设置为“允许”。',
      '如果仍然失败，请在系统设置的“隐私与安全性 → 麦克风”中允许浏览器或 Kelvo。',
    ],
  },
};

const guide = element('mic-guide', HTMLDialogElement);

/** The dialog gives the focus back to where it was when it closes. */
export function showMicPermissionGuide(reason: MicFailure = 'unknown'): void {
  const { title, description, steps } = MIC_GUIDE_COPY[reason];
  setText(element('mic-guide-title'), title);
  setText(element('mic-guide-description'), description);
  const items = steps.map((step) => {
    const item = document.createElement('li');
    item.textContent = step;
    return item;
  });
  element('mic-guide-steps').replaceChildren(...items);
  if (!guide.open) guide.showModal();
  element('mic-guide-close').focus();
}

export function hideMicPermissionGuide(): void {
  guide.close();
}

export function wireMicGuide(retry: () => void): void {
  element('mic-guide-close').onclick = hideMicPermissionGuide;
  element('mic-guide-later').onclick = hideMicPermissionGuide;
  element('mic-guide-retry').onclick = () => {
    hideMicPermissionGuide();
    retry();
  };
}
