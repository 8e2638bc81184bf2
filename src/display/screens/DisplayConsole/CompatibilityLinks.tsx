import { ChevronDown, RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { Button, buttonLook } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Fact, Facts } from '#core/kit/Facts.tsx';
import { SheetPart } from '#core/kit/Sheet.tsx';
import type { ViewerToken } from '../../contract/displays.ts';
import { deviceDisplayName } from '../../model/displays.ts';
import type { LinkOperations } from './use-link-operations.ts';

interface CompatibilityLinksProps {
  links: readonly ViewerToken[];
  operations: LinkOperations;
  isLoading: boolean;
  isDisabled: boolean;
  /** A command runs on a display. */
  isWatchBusy: boolean;
  formatDate(time: string): string;
  onRefresh(): void;
  onWatch(link: ViewerToken): void;
}

/** For displays that open a link instead of being paired. */
export function CompatibilityLinks(props: CompatibilityLinksProps) {
  const { links, operations, isLoading, isDisabled, onRefresh } = props;
  return (
    <SheetPart className="flex flex-col gap-3">
      <div className="flex flex-wrap items-center justify-end gap-2">
        <h3 className="mr-auto font-semibold text-ink text-small">兼容链接</h3>
        <Button
          variant="ghost"
          size="sm"
          aria-label="刷新授权与设备"
          disabled={isDisabled}
          loading={isLoading && !isDisabled}
          loadingText="刷新"
          onClick={onRefresh}
        >
          <RefreshCw />
          刷新
        </Button>
        <Button
          once
          variant="secondary"
          size="sm"
          disabled={isDisabled}
          loading={operations.isBusy}
          loadingText="处理中…"
          onClick={operations.createLink}
        >
          生成兼容链接
        </Button>
      </div>
      {links.length === 0 ? (
        <p className="text-ink-3 text-small">{isLoading ? '正在读取大屏授权…' : '当前班级没有有效的兼容链接。'}</p>
      ) : (
        <ul className="flex flex-col gap-2">
          {links.map((link) => (
            <LinkRow key={link.id} link={link} {...props} />
          ))}
        </ul>
      )}
    </SheetPart>
  );
}

function LinkRow({
  link,
  operations,
  isWatchBusy,
  formatDate,
  onWatch,
}: CompatibilityLinksProps & { link: ViewerToken }) {
  const [isOpen, setOpen] = useState(false);
  const { isBusy, addresses, copy, revoke } = operations;
  const name = deviceDisplayName(link.label, link.id);
  const address = addresses[link.id];
  return (
    <li>
      <div className="flex flex-wrap items-center gap-x-3 gap-y-2">
        <span className="min-w-0 text-ink [overflow-wrap:anywhere]">{name}</span>
        <Button
          variant="ghost"
          size="sm"
          aria-expanded={isOpen}
          aria-label={`详情：${name}`}
          onClick={() => setOpen(!isOpen)}
        >
          详情
          <ChevronDown className={classNames('transition-transform', isOpen && 'rotate-180')} />
        </Button>
        <div className="ml-auto flex flex-wrap justify-end gap-2">
          {address ? (
            <>
              <a href={address} target="_blank" rel="noreferrer" className={buttonLook('secondary', 'sm')}>
                打开
              </a>
              <Button variant="secondary" size="sm" onClick={() => copy(address, '打开链接')}>
                复制
              </Button>
            </>
          ) : null}
          <Button variant="secondary" size="sm" disabled={isBusy || isWatchBusy} onClick={() => onWatch(link)}>
            掌上看班
          </Button>
          <Button once variant="danger" size="sm" disabled={isBusy} onClick={() => revoke(link)}>
            撤销
          </Button>
        </div>
      </div>
      {isOpen ? (
        <div className="mt-1 rounded-control bg-sunken px-3 py-1 text-small">
          <Facts>
            <Fact label="授权时间">{formatDate(link.createdAt)}</Fact>
            <Fact label="有效至">{formatDate(link.expiresAt)}</Fact>
            <Fact label="完整授权号">
              <span className="break-all">{link.id}</span>
            </Fact>
          </Facts>
        </div>
      ) : null}
    </li>
  );
}
