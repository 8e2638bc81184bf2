import { type QueryKey, type UseQueryResult, useQuery } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { Button } from '#core/kit/Button.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { describeServiceError } from './describe-service-error.ts';
import { SignInPanel } from './SignInPanel.tsx';

/**
 * Reads something for the screen. `key` names it with all that it depends on (class, date …): a new key is a
 * new read, and the old one is aborted. Pass the signal on to the client function.
 */
export function useLoad<Data>(key: QueryKey, read: (signal: AbortSignal) => Promise<Data>, enabled = true) {
  return useQuery({ queryKey: key, queryFn: ({ signal }) => read(signal), enabled });
}

interface LoadedProps<Data> {
  load: UseQueryResult<Data>;
  /** What is read, as "学生名册"; the messages are made of it. */
  name: string;
  /** In the shape of what comes; without it a panel says that it is loading. */
  skeleton?: ReactNode;
  /** Shown in place of the content when `isEmpty` says so. */
  empty?: ReactNode;
  isEmpty?: (data: Data) => boolean;
  compact?: boolean;
  children: (data: Data) => ReactNode;
}

const hasNoItems = (data: unknown) => Array.isArray(data) && data.length === 0;

/** Shows what a load said. Data stays while it is read again, and a failure always has its face and a way to try again. */
export function Loaded<Data>(props: LoadedProps<Data>) {
  const { load, name, skeleton, empty, isEmpty = hasNoItems, compact, children } = props;
  if (load.data === undefined) {
    if (load.isError) return <LoadFailure load={load} name={name} compact={compact} />;
    return skeleton ?? <StatusPanel tone="loading" title={`正在加载${name}…`} compact={compact} />;
  }
  return (
    <>
      {load.isRefetchError && <LoadFailure load={load} name={name} compact />}
      {empty !== undefined && isEmpty(load.data) ? empty : children(load.data)}
    </>
  );
}

function LoadFailure({ load, name, compact }: { load: UseQueryResult<unknown>; name: string; compact?: boolean }) {
  const { status, description } = describeServiceError(load.error, '请稍后重试。');
  const isForbidden = status === 403;
  if (isForbidden && isGuestPreview()) return <SignInPanel compact={compact} />;
  return (
    <StatusPanel
      tone={isForbidden ? 'permission' : 'error'}
      title={isForbidden ? `无权查看${name}` : load.data === undefined ? `${name}加载失败` : `${name}未能更新`}
      description={description}
      compact={compact}
      action={
        <Button
          variant="secondary"
          size={compact ? 'sm' : 'md'}
          loading={load.isFetching}
          loadingText="重试中…"
          onClick={() => load.refetch()}
        >
          重试
        </Button>
      }
    />
  );
}
