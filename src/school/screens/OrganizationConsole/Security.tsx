/*
 * Shows the organization units of the console bundle as a read-only table with their kind, code
 * and manager. Nothing is requested or changed here, so the rows are as fresh as the bundle that
 * the console holds.
 */
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { Table } from '#core/kit/Table.tsx';
import { UNIT_KIND_LABELS } from '../../contract/units.ts';
import type { Console } from './use-console.ts';

/**
 * Kind, code and manager appear twice in the markup: as columns from the md width up, and as one
 * line under the name below it. A unit without a manager gets a placeholder in both.
 */
export function Security({ console: { bundle } }: { console: Console }) {
  // A bundle that hasn't arrived counts as an empty list, so the table is drawn only once there
  // are units.
  const units = bundle?.organizationUnits ?? [];
  return (
    <Sheet>
      <SheetHead kicker="安全与合规" title="授权审计" description="查看组织单元授权记录，确保访问权限符合安全策略。" />
      {units.length === 0 ? (
        <SheetPart className="text-small">暂无组织单元需要审计。</SheetPart>
      ) : (
        <Table>
          <thead>
            <tr>
              <th>组织单元</th>
              <th className="max-md:hidden">类型</th>
              <th className="max-md:hidden">代码</th>
              <th className="max-md:hidden">负责人</th>
              <th className="text-right! print:hidden">操作</th>
            </tr>
          </thead>
          <tbody>
            {units.map(({ id, kind, code, name, managerName }) => (
              <tr key={id}>
                <th scope="row">
                  {name}
                  <span className="block font-normal text-ink-3 text-note md:hidden">
                    {[UNIT_KIND_LABELS[kind], code, managerName || '暂未指定负责人'].join(' · ')}
                  </span>
                </th>
                <td className="max-md:hidden">{UNIT_KIND_LABELS[kind]}</td>
                <td className="max-md:hidden">{code}</td>
                <td className="max-md:hidden">{managerName || '暂未指定'}</td>
                <td className="text-right! text-ink-3">查看授权</td>
              </tr>
            ))}
          </tbody>
        </Table>
      )}
    </Sheet>
  );
}
