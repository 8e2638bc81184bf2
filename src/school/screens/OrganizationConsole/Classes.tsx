/*
 * Shows the class records of the console bundle as a table, with the number of running teaching
 * assignments beside each class. The console comes in as a prop, so nothing is fetched or changed
 * here. Classes and assignments are two lists of the same bundle, joined by class id while the
 * rows are drawn. A demo build gets a table with headings and no rows instead.
 */
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { Table } from '#core/kit/Table.tsx';
import { isDemoBuild } from '#core/request/transport.ts';
import type { Console } from './use-console.ts';

/** The classes as they are on record: years and grades by their ids. */
export function Classes({ console: { bundle, isLoading } }: { console: Console }) {
  // Returns before the bundle is read, so its classes don't appear in a demo build.
  if (isDemoBuild) return <PreviewTable />;
  const classes = bundle?.classes ?? [];
  // Assignments in another status are dropped once here, so the count in a row only has to compare
  // ids.
  const active = (bundle?.assignments ?? []).filter(({ status }) => status === 'ACTIVE');
  return (
    <Sheet>
      <SheetHead kicker="成员与责任" title="组织标准班级" description="历史关系只归档不直接删除。">
        <span role="status" className="text-small">
          {isLoading ? '加载中…' : `${classes.length} 个班级`}
        </span>
      </SheetHead>
      {classes.length === 0 ? (
        <SheetPart className="text-small">{isLoading ? '正在读取班级数据…' : '当前组织暂无标准班级数据。'}</SheetPart>
      ) : (
        <Table>
          <thead>
            <tr>
              <th>班级</th>
              <th className="max-md:hidden">编码</th>
              <th className="max-md:hidden">学年 / 年级</th>
              <th className="max-md:hidden">有效任教关系</th>
              <th>状态</th>
            </tr>
          </thead>
          <tbody>
            {classes.map(({ id, name, code, academicYearId, gradeLevelId, status }) => {
              // Three assignments for a class, one of them not ACTIVE, give 2; a class without
              // assignments gets 0 and keeps its row.
              const count = active.filter(({ classId }) => classId === id).length;
              // Below the md width the middle columns are hidden and their values fold into one
              // line under the name, so a new column has to be added in both places.
              return (
                <tr key={id}>
                  <th scope="row">
                    {name}
                    <span className="block break-all font-normal text-ink-3 text-note md:hidden">
                      {[code || '无编码', academicYearId, gradeLevelId, `${count} 项任教关系`].join(' · ')}
                    </span>
                  </th>
                  <td className="max-md:hidden">{code || '—'}</td>
                  <td className="break-all text-ink-3 text-note max-md:hidden">
                    {academicYearId} · {gradeLevelId}
                  </td>
                  <td className="max-md:hidden">{count} 项</td>
                  <td className="whitespace-nowrap">{status === 'ACTIVE' ? '启用' : status}</td>
                </tr>
              );
            })}
          </tbody>
        </Table>
      )}
    </Sheet>
  );
}

function PreviewTable() {
  return (
    <Sheet>
      <Table>
        <thead>
          <tr>
            {['组织单元', '类型', '负责人', '成员', '状态'].map((column) => (
              <th key={column}>{column}</th>
            ))}
          </tr>
        </thead>
        <tbody />
      </Table>
    </Sheet>
  );
}
