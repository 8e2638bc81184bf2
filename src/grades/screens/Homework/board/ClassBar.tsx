import { RefreshCw, UserCog } from 'lucide-react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { Select } from '#core/kit/Select.tsx';
import type { CheckinClass } from '../../../contract/checkin.ts';

/** Whose tasks are shown. */
export function ClassBar({
  classes,
  current,
  isLoading,
  isDelegating,
  onChoose,
  onDelegate,
  onRefresh,
}: {
  classes: readonly CheckinClass[];
  current: CheckinClass | undefined;
  isLoading: boolean;
  isDelegating: boolean;
  onChoose: (classId: string) => void;
  onDelegate: () => void;
  onRefresh: () => void;
}) {
  const placeholder = isLoading ? '正在加载…' : classes.length > 0 ? '请选择班级' : '暂无可管理班级';
  return (
    <div className="flex flex-wrap items-center gap-x-4 gap-y-1 max-md:gap-x-2 max-md:px-4">
      <div className="flex items-center gap-2 text-small max-md:min-w-0 max-md:flex-1 lg:w-70">
        <span aria-hidden="true" className="shrink-0 max-md:hidden">
          管理班级
        </span>
        <Select
          aria-label="管理班级"
          value={current?.id ?? ''}
          disabled={isLoading || classes.length === 0}
          onChange={(event) => onChoose(event.target.value)}
          className="flex-1 max-lg:w-52"
        >
          <option value="">{placeholder}</option>
          {classes.map(({ id, name }) => (
            <option key={id} value={id}>
              {name}
            </option>
          ))}
        </Select>
      </div>
      <div className="ml-auto flex gap-2">
        {current?.canDelegate && (
          <Button variant="secondary" aria-expanded={isDelegating} onClick={onDelegate}>
            <UserCog />
            科任权限
          </Button>
        )}
        <IconButton variant="secondary" label="刷新任务" disabled={!current || isLoading} onClick={onRefresh}>
          <RefreshCw />
        </IconButton>
      </div>
    </div>
  );
}
