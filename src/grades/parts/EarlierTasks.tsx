import { Button } from '#core/kit/Button.tsx';
import type { useClassTaskList } from './use-class-task-list.ts';

/** Where the list of a class's tasks has more than those of this term. */
export const EarlierTasks = ({ list, label }: { list: ReturnType<typeof useClassTaskList>; label: string }) => (
  <Button
    variant="secondary"
    size="sm"
    loading={list.load.isLoading}
    loadingText="正在读取…"
    onClick={list.readEarlier}
  >
    {label}
  </Button>
);
