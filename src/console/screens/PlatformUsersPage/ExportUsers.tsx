/*
 * Lets the columns of an export be ticked and downloads the users that match the filters as a
 * file. The choice of columns lives here and starts with all of them; the filters come from the
 * parent and go out without a page offset. `save` runs the request, the download and the success
 * message as one job, while `isSaving` and `message` feed the button and the status line.
 */
import { useState } from 'react';
import { saveFile } from '#core/files/save-file.ts';
import { Button } from '#core/kit/Button.tsx';
import { Checkbox } from '#core/kit/Checkbox.tsx';
import { CollapsibleSection } from '#core/kit/CollapsibleSection.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { exportPlatformUsersCsv } from '../../client/platform-api.ts';
import { USER_EXPORT_COLUMNS, type UserDirectoryFilters, type UserExportColumn } from '../../contract/people.ts';
import { countText } from '../../model/people-texts.ts';
import { usePlatformAccess } from '../../parts/platform-access.ts';

/**
 * `Object.entries` widens the keys to string, so the cast brings the column type back. The order
 * of the entries is that of the checkboxes and of the first choice.
 */
const COLUMNS = Object.entries(USER_EXPORT_COLUMNS) as [UserExportColumn, string][];

/** The found teachers as a table, its columns in the order in which they were ticked. */
export function ExportUsers({ filters }: { filters: UserDirectoryFilters }) {
  // Without this right the columns can still be ticked; only the button gives way to a note.
  const { canExportUsers } = usePlatformAccess();
  const [columns, setColumns] = useState(() => COLUMNS.map(([key]) => key));
  const { isSaving, message, setMessage, save } = useSaving();

  const exportUsers = () =>
    save(async () => {
      const { blob, filename, rowCount } = await exportPlatformUsersCsv({ ...filters, columns });
      saveFile(blob, filename);
      // Set last, so that a throw in the request or in `saveFile` leaves no word of success.
      setMessage(`已导出 ${countText(rowCount)} 条用户记录。`);
    }, '用户列表导出暂不可用');

  return (
    <CollapsibleSection
      storageKey="platform-user-export"
      initiallyOpen={false}
      toggleLabel="展开或收起导出列"
      className="border-line border-t"
      summary={<span className="text-small">选择导出列（已选 {columns.length} 项）</span>}
    >
      <div className="px-5 pb-4 max-md:px-4">
        <div className="grid grid-cols-[repeat(auto-fill,minmax(9.5rem,1fr))] gap-x-4 gap-y-1">
          {COLUMNS.map(([key, label]) => (
            <Checkbox
              key={key}
              checked={columns.includes(key)}
              onChange={(event) => {
                // Read before the updater, which React may run after this handler has returned.
                const isTicked = event.target.checked;
                // A column ticked again goes to the end: [a, b, c] without a, then with it, gives
                // [b, c, a].
                setColumns((chosen) => (isTicked ? [...chosen, key] : chosen.filter((column) => column !== key)));
              }}
            >
              {label}
            </Checkbox>
          ))}
        </div>
        <div className="mt-3 flex flex-wrap items-center gap-3">
          <p className="text-ink-3 text-note">
            按当前已应用筛选导出全部匹配用户，最多 5,000 条；文件不含邮箱、手机号或 IP。
          </p>
          <p role="status" className="text-small">
            {message}
          </p>
          {canExportUsers ? (
            <Button
              variant="secondary"
              className="ml-auto"
              loading={isSaving}
              loadingText="正在生成 CSV…"
              disabled={columns.length === 0}
              onClick={exportUsers}
            >
              导出 CSV
            </Button>
          ) : (
            <span className="ml-auto text-ink-3 text-small">当前账号仅可查看，未授予导出权限</span>
          )}
        </div>
      </div>
    </CollapsibleSection>
  );
}
