/*
 * Fills a console route with a status panel: the title comes from the route found at the current
 * path, the description from a text looked up by that route's id.
 */
import { useLocation } from 'react-router';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { findRouteByPath } from '#core/registries/routes.ts';

const schoolAdminPlaceholderTexts = new Map([
  ['school.academic.catalog', '年级与学科将复用学校权威目录；当前入口不展示模拟目录。'],
  ['school.approvals', '审批聚合将在通讯录与 SSO 流程稳定后接入；现有审批仍在各业务页面处理。'],
  ['school.security.audit', '安全审计将接入 Core 审计记录；当前不以组织单元列表冒充审计日志。'],
  ['school.reports', '学校报表将在真实通讯录和统计来源接通后开放；当前不展示虚构统计。'],
  ['school.settings', '学校策略设置将在组织策略继承能力接通后开放。'],
]);

/** Keeps the place of a console page that is still to come. */
export default function SchoolAdminPlaceholder() {
  // A path with no known route, or a route without a text of its own, still renders, with the
  // generic wording.
  const route = findRouteByPath(useLocation().pathname);
  return (
    <StatusPanel
      title={`${route?.label ?? '该功能'}暂未接通`}
      description={schoolAdminPlaceholderTexts.get(route?.id ?? '') ?? '功能入口已保留，当前不会读取或写入虚构数据。'}
      className="max-md:mx-4"
    />
  );
}
