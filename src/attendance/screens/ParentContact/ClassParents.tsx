/*
 * Lays out the parent contact of one class: key figures on top, then claims, families, the
 * invitation and the students without a parent. A single useClassGuardians result feeds it all and
 * is handed to the sheets, so they share data and busy state. The figures are derived anew on each
 * render from the class list, the coverage and the family links, which may arrive at different
 * times.
 */
import { Figure, FigureGrid } from '#core/kit/FigureGrid.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { TextSkeleton } from '#core/kit/Skeleton.tsx';
import { Tag } from '#core/kit/StatusBadge.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { messageOf } from '#core/request/errors.ts';
import { ServiceErrorPanel } from '#core/request/ServiceErrorPanel.tsx';
import { tellApart } from '#roster/model/student-names.ts';
import { CampaignSheet } from './CampaignSheet.tsx';
import { ClaimsSheet } from './ClaimsSheet.tsx';
import { FamilySheet } from './FamilySheet.tsx';
import { useClassGuardians } from './use-class-guardians.ts';

/** Who of the class's parents has joined, who asks to, and the invitation for the others. */
export function ClassParents({ classId, className }: { classId: string; className: string }) {
  const guardians = useClassGuardians(classId);
  const { load, families } = guardians;
  // All undefined until the first read is in; the values below are built to cope with that.
  const { students, claims, coverage } = load.data ?? {};

  // An error takes over the screen only when there is nothing to show. If a later read fails, the
  // old data stays on view with an alert line above it.
  if (load.isError && !load.data) {
    return <ServiceErrorPanel error={load.error} fallbackMessage="暂时无法读取家长接入数据" onRetry={load.refetch} />;
  }

  // Entries with a count of 0 are left out, so being listed in the coverage is not enough to count
  // as linked. Without coverage the set is empty.
  const linkedIds = new Set(coverage?.filter((entry) => entry.activeGuardianCount > 0).map((entry) => entry.studentId));
  // Undefined means not read yet, [] means that nobody is missing, and the sheet below shows these
  // differently. A student without a coverage entry counts as missing. tellApart gets the whole
  // class before the filter, so it also sees the namesakes who are already linked.
  const missing = students && tellApart(students, 'LAST_DIGITS').filter(({ id }) => !linkedIds.has(id));
  const total = students?.length ?? 0;
  // Taken from the class list and not from the size of linkedIds, so coverage for somebody outside
  // the list adds nothing. With 30 students and 4 missing it is 26, and the rate 26 / 30 is
  // rounded to 87.
  const linked = total - (missing?.length ?? 0);
  // One value for each student in the map: a list of links, or null where the teacher may not see
  // them. A null adds the note under the figure.
  const seen = families.data && [...families.data.values()];
  // Collects user ids, so a parent with two children in the class has two links but counts once.
  // Null lists add nobody.
  const parents = new Set(seen?.flatMap((links) => links ?? []).map((link) => link.guardianUserId));
  // Puts a dash in place of the 0 that total and linked fall back to before the first read, which
  // would look like a real result.
  const known = (value: number | string | undefined) => (load.data ? value : '—');

  return (
    <>
      {load.isError && (
        <p role="alert" className="text-bad text-small max-md:px-4">
          {messageOf(load.error, '暂时无法读取家长接入数据')}
        </p>
      )}
      <FigureGrid columns={5}>
        <Figure label="班级学生" value={known(total)} />
        <Figure label="已接入学生" value={known(linked)} unit={load.data && `/ ${total}`} />
        <Figure
          label="接入覆盖率"
          value={total > 0 ? Math.round((linked / total) * 100) : '—'}
          unit={total > 0 && '%'}
        />
        <Figure label="有效家长" value={seen ? parents.size : '—'}>
          {seen?.includes(null) && '不含无权查看的学生'}
        </Figure>
        <Figure label="待审核" value={known(claims?.length)} />
      </FigureGrid>

      {/* Two columns where there is room; else one, in the order of the work. */}
      <div className="flex flex-col gap-4 max-md:gap-2 xl:flex-row xl:items-start">
        <div className="min-w-0 flex-1 max-xl:contents xl:flex xl:flex-col xl:gap-4">
          <ClaimsSheet guardians={guardians} className={className} />
          <FamilySheet guardians={guardians} />
        </div>
        <div className="shrink-0 max-xl:contents xl:flex xl:w-88 xl:flex-col xl:gap-4">
          <CampaignSheet guardians={guardians} className={className} />
          <Sheet className="max-xl:order-last">
            <SheetHead title="尚未接入" count={missing && missing.length > 0 && `${missing.length} 人`} />
            <SheetPart>
              {!missing ? (
                <section aria-label="正在读取覆盖情况">
                  <TextSkeleton lines={2} />
                </section>
              ) : total === 0 ? (
                <StatusPanel compact title="当前班级暂无学生" />
              ) : missing.length === 0 ? (
                <StatusPanel compact tone="success" title="当前学生均已有家长接入" />
              ) : (
                <>
                  <p className="mb-3 text-note">只展示当前真实名册中尚未发现有效家长绑定的学生。</p>
                  <ul className="flex flex-wrap gap-1.5">
                    {missing.map(({ id, fullName }) => (
                      <li key={id}>
                        <Tag>{fullName}</Tag>
                      </li>
                    ))}
                  </ul>
                </>
              )}
            </SheetPart>
          </Sheet>
        </div>
      </div>
      <p className="text-ink-3 text-note max-md:px-4">
        家长声明不会直接绑定学生；只有教师明确审核通过后，Core 才会建立可查看关系。
      </p>
    </>
  );
}
