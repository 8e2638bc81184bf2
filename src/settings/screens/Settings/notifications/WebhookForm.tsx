/*
 * Edits the webhook that roll results are sent to, and which fields the message holds. What is
 * shown is layered: defaults, then the stored preference, then the edits made here, and only the
 * edits are kept in state. Saving checks the address, writes a copy to this browser, and then
 * merges the edits into the account's preference. Afterwards the edits that were stored are
 * dropped, so the stored value shows through again.
 */
import { useId, useRef, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Checkbox, Switch } from '#core/kit/Checkbox.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { isSameValue } from '#core/merge-changes.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { momentText } from '#core/time/moment-text.ts';
import { toastError, toastSuccess } from '#core/toasts.tsx';
import { type OwnerId, saveLocalWebhookConfig } from '#shell/preferences/browser-copies.ts';
import {
  defaultWebhookAttendanceFields,
  defaultWebhookTitle,
  type NotificationWebhookConfig,
  validateWebhookUrl,
  webhookAttendanceFieldLabels,
  webhookAttendanceFields,
  webhookProviders,
} from '#shell/preferences/model/notifications.ts';
import { changePreference } from '#shell/preferences/store.ts';
import { usePreference } from '#shell/preferences/use-preference.ts';
import { SettingRow } from '../SettingRow.tsx';

const WEBHOOK = 'personal.notifications.webhook';
const LONGEST_TITLE = 200;

/**
 * The time of the last change is no field of the form; it is taken from the browser copy on
 * saving.
 */
type Fields = Omit<NotificationWebhookConfig, 'updatedAt'>;
/**
 * The lowest layer, seen where neither the preference nor an edit has a value. The list of fields
 * is copied, so the shared default isn't handed out itself.
 */
const nothingStored: Fields = {
  url: '',
  format: 'feishu',
  attendanceResultEnabled: false,
  attendanceFields: [...defaultWebhookAttendanceFields],
  attendanceCustomText: defaultWebhookTitle,
};

/**
 * The edits that the account doesn't hold as they are: they were changed after the save began, or stored as the
 * default.
 */
const notStored = (edits: Partial<Fields>, saved: NotificationWebhookConfig | null): Partial<Fields> =>
  Object.fromEntries(
    Object.entries(edits).filter(([field, value]) => !isSameValue(value, saved?.[field as keyof Fields])),
  );

/** The robot of the class's group, and what it says of a roll. */
export function WebhookForm({ ownerId }: { ownerId: OwnerId }) {
  const { value: stored, loading, warning } = usePreference(ownerId, WEBHOOK);
  // Holds the touched fields alone. A copy of the whole form would, on saving, overwrite what was
  // changed on another device.
  const [edits, setEdits] = useState<Partial<Fields>>({});
  const [urlError, setUrlError] = useState<string>();
  const [savedNotice, setSavedNotice] = useState('');
  const { isSaving, save } = useSaving();
  const hintId = useId();
  const urlField = useRef<HTMLInputElement>(null);
  // Later spreads win: with a stored format and an edited address, the format comes from the store
  // and the address from the edit. A preference that is null adds nothing.
  const shown = { ...nothingStored, ...stored, ...edits };
  const change = (fields: Partial<Fields>) => setEdits({ ...edits, ...fields });
  // Shown until a save has set its own notice, which then takes its place.
  const loadNotice = loading ? '正在读取跨设备偏好…' : (warning ?? '已按服务端偏好加载；换浏览器登录后仍会保持。');

  function submit() {
    const error = validateWebhookUrl(shown.url);
    setUrlError(error);
    // A refused address ends the save before anything is written, and the focus goes to the field
    // to mend.
    if (error) return urlField.current?.focus();
    // The browser copy comes first. If it can't be written, the account isn't touched either.
    const kept = saveLocalWebhookConfig(ownerId, shown);
    if (!kept) return toastError('保存失败：当前浏览器不允许写入本地存储');
    // The order of the merge decides who wins. The browser copy fills what the account lacks, the
    // account's present values go over it, and her edits go over those. If she changed the address
    // while another device changed the format, both changes survive. The time is set last, so that
    // the older one in `present` can't replace it.
    void save(async () => {
      // What was set elsewhere meanwhile stays, but for what she has changed here.
      const { value: saved, warning: keptHere } = await changePreference(ownerId, WEBHOOK, (present) => ({
        ...kept,
        ...present,
        ...edits,
        updatedAt: kept.updatedAt,
      }));
      // Works on the latest edits, not on those the save began with: an address typed while the
      // request ran differs from the saved one and stays in the form.
      setEdits((latest) => notStored(latest, saved));
      // A warning from the change means that the value was kept in this browser, so both the
      // notice and the toast say that instead.
      setSavedNotice(keptHere ?? '已保存到服务端，并同步保留当前浏览器回退值。');
      toastSuccess(keptHere ? 'Webhook 已保存到当前浏览器' : 'Webhook 已保存，可跨设备使用');
    });
  }

  // A ticked or unticked field rebuilds the list by filtering the full one, so the chosen fields
  // keep the full list's order, whatever the order of clicking. That matters because the hint
  // promises messages in this order.
  return (
    <form
      noValidate
      onSubmit={(event) => {
        // Keeps the browser from sending the form and loading the page anew.
        event.preventDefault();
        // Enter can submit the form as well as the button, so a second save is held off here while
        // one is running.
        if (!isSaving) submit();
      }}
    >
      <p role="status" className="mb-3 text-note">
        {savedNotice || loadNotice} 教学备忘会推送进通知中心。
      </p>
      <div className="grid items-start gap-3 sm:grid-cols-[1fr_10rem]">
        <Field label="Webhook URL" error={urlError}>
          <TextInput
            ref={urlField}
            type="url"
            value={shown.url}
            placeholder="https://open.feishu.cn/open-apis/bot/v2/hook/…"
            onChange={({ target }) => {
              // The old error goes with the first keystroke; the address is checked again on the
              // next submit.
              setUrlError(undefined);
              change({ url: target.value });
            }}
          />
        </Field>
        <Field label="格式">
          <Select value={shown.format} onChange={({ target }) => change({ format: target.value as Fields['format'] })}>
            {webhookProviders.map(({ value, label }) => (
              <option key={value} value={value}>
                {label}
              </option>
            ))}
          </Select>
        </Field>
      </div>
      <SettingRow label="发布考勤结果" description="考勤保存成功后，将本次人数与状态汇总发送到上方 Webhook。">
        <Switch
          aria-label="发布考勤结果"
          checked={shown.attendanceResultEnabled}
          onChange={({ target }) => change({ attendanceResultEnabled: target.checked })}
        />
      </SettingRow>
      <fieldset className="rounded-sheet bg-sunken px-4 py-3" aria-describedby={hintId}>
        <legend className="float-left mb-0.5 w-full font-semibold text-ink text-small">推送字段</legend>
        <p id={hintId} className="clear-both text-note">
          按下方顺序生成消息；旧配置默认包含全部字段。
        </p>
        <Field label="自定义固定语" className="my-3">
          <TextInput
            value={shown.attendanceCustomText}
            maxLength={LONGEST_TITLE}
            placeholder={defaultWebhookTitle}
            onChange={({ target }) => change({ attendanceCustomText: target.value })}
          />
        </Field>
        {/* biome-ignore lint/a11y/useSemanticElements: the choices within the fieldset */}
        <div role="group" aria-label="考勤推送字段" className="grid grid-cols-2 gap-x-4 gap-y-2 sm:grid-cols-3">
          {webhookAttendanceFields.map((field) => (
            <Checkbox
              key={field}
              checked={shown.attendanceFields.includes(field)}
              onChange={({ target }) =>
                change({
                  attendanceFields: webhookAttendanceFields.filter((one) =>
                    one === field ? target.checked : shown.attendanceFields.includes(one),
                  ),
                })
              }
            >
              {webhookAttendanceFieldLabels[field]}
            </Checkbox>
          ))}
        </div>
      </fieldset>
      <div className="mt-4 flex flex-wrap items-center gap-x-3 gap-y-2">
        <Button type="submit" loading={isSaving}>
          保存
        </Button>
        <Button variant="secondary" disabled>
          发送测试
        </Button>
        <span className="text-ink-3 text-note">考勤保存时自动发送</span>
      </div>
      {stored?.updatedAt ? (
        <p role="status" className="mt-2 text-ink-3 text-note">
          已保存到当前浏览器 · {momentText(stored.updatedAt)}
        </p>
      ) : null}
    </form>
  );
}
