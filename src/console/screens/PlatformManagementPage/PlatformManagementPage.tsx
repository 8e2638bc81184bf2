/*
 * Shows the management panel that belongs to the present path, under the title of its route. The
 * route id alone makes the choice, and no state is kept here.
 */
import type { ComponentType } from 'react';
import { useLocation } from 'react-router';
import { PageShell } from '#core/kit/PageShell.tsx';
import { findRouteByPath } from '#core/registries/routes.ts';
import { ConsoleMembersPanel } from './members/ConsoleMembersPanel.tsx';
import { AlertMessagesPanel } from './messages/AlertMessagesPanel.tsx';
import { ConsoleSecurityPanel } from './security/ConsoleSecurityPanel.tsx';

/**
 * Keyed by route id. A route without an entry gives the page frame with nothing in it.
 */
const panels: Record<string, ComponentType> = {
  'platform.management.members': ConsoleMembersPanel,
  'platform.management.messages': AlertMessagesPanel,
  'platform.management.security': ConsoleSecurityPanel,
};

/** Who works in the console, how it is protected, and where it sends its alerts. */
export default function PlatformManagementPage() {
  // May be undefined for an unknown path; the empty id then finds no panel, and the title falls
  // back to a general one.
  const route = findRouteByPath(useLocation().pathname);
  const Panel = panels[route?.id ?? ''];
  // Only the messages route has its own description; the others share the general text.
  const description =
    route?.id === 'platform.management.messages'
      ? '管理飞书、企业微信渠道和 JS / API 告警'
      : '管理后台协作者、访问授权与安全策略';
  return (
    <PageShell title={route?.label ?? '平台管理'} description={description}>
      {Panel ? <Panel /> : null}
    </PageShell>
  );
}
