/*
 * Lists the students whose parents are linked, with what each parent may see and a button to end
 * the link. Names come from the class load and links from the families load; they are joined by
 * student id and nothing is listed until both are there. Ending a link goes through the shared
 * write of guardians, so it is locked while another change runs.
 */
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { ConfirmButton } from '#core/kit/ConfirmButton.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { ListSkeleton } from '#core/kit/Skeleton.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { ServiceErrorPanel } from '#core/request/ServiceErrorPanel.tsx';
import { revokeGuardianLink } from '#roster/client/guardians.ts';
import type { GuardianLink } from '#roster/contract/guardians.ts';
import { tellApart } from '#roster/model/student-names.ts';
import { StudentAvatar } from '#roster/parts/student-avatar/StudentAvatar.tsx';
import { scopesText } from '../../model/guardian-campaigns.ts';
import type { ClassGuardians } from './use-class-guardians.ts';

/** Who sees what of whom. */
export function FamilySheet({ guardians }: { guardians: ClassGuardians }) {
  const { load, families: familiesLoad } = guardians;
  const { data: known } = familiesLoad;
  // Undefined as long as either load has no data, which shows the skeleton. In the map, null means
  // the links may not be seen; such a student stays and gets a notice, while one with [] or no
  // entry is dropped. From A with two links, B with null, C with [] and D absent, A and B remain.
  const families =
    known &&
    load.data &&
    tellApart(load.data.students, 'LAST_DIGITS')
      .map((student) => ({ student, links: known.get(student.id) }))
      .filter(({ links }) => links === null || (links && links.length > 0));
  // The error is tested first, so a failed families load replaces the list even if older links are
  // still in hand. Its retry repeats that load alone.
  return (
    <Sheet>
      <SheetHead title="家庭成员关系" count="仅展示当前真实名册中已建立的有效家长关系，可单独解除。" />
      {familiesLoad.isError ? (
        <SheetPart>
          <ServiceErrorPanel
            compact
            error={familiesLoad.error}
            fallbackMessage="暂时无法读取家长接入数据"
            onRetry={familiesLoad.refetch}
          />
        </SheetPart>
      ) : !families ? (
        <SheetPart aria-label="正在读取家庭关系">
          <ListSkeleton rows={3} />
        </SheetPart>
      ) : families.length === 0 ? (
        <SheetPart>
          <StatusPanel compact title="暂无有效家庭关系" description="审核通过后，家长关系会显示在这里。" />
        </SheetPart>
      ) : (
        <ul className="divide-y divide-line border-line border-t">
          {families.map(({ student, links }) => (
            <li key={student.id} className="flex items-start gap-3 px-5 py-2 max-md:px-4">
              <StudentAvatar
                studentId={student.id}
                studentName={student.fullName}
                gender={student.gender}
                className="size-7 max-md:mt-1.5"
              />
              <div className="flex min-h-7 w-38 shrink-0 items-center gap-2 max-md:w-20 max-md:flex-col max-md:items-start max-md:gap-0">
                <span className="kit-name font-semibold text-ink">{student.fullName}</span>
                {links && <span className="text-ink-3 text-note">{links.length} 位家长</span>}
              </div>
              {links ? (
                <ul className="min-w-0 flex-1">
                  {links.map((link) => (
                    <ParentRow key={link.id} link={link} guardians={guardians} />
                  ))}
                </ul>
              ) : (
                <p className="min-w-0 flex-1 self-center text-ink-3 text-small">由所在班级的班主任管理，无权查看</p>
              )}
            </li>
          ))}
        </ul>
      )}
    </Sheet>
  );
}

/**
 * Stands for one link, not one person: a parent of two children in the class has a row under each,
 * and ending one link names that link's id alone.
 */
function ParentRow({
  link,
  guardians: { families, isBusy, write },
}: {
  link: GuardianLink;
  guardians: ClassGuardians;
}) {
  // The id and version identify the link as it was read. While families holds placeholder data the
  // button is disabled, since these may not be the values of the links now being loaded. An empty
  // scopesText is shown as 无.
  const { id, version, relation, guardianUserId, visibleScopes } = link;
  return (
    <li className="flex min-h-7 items-center gap-3">
      <p className="flex min-w-0 flex-1 flex-wrap items-center gap-x-3">
        <span className="w-38 text-ink">
          {relation}
          <span className="text-ink-3 text-small"> · 家长用户 #{guardianUserId}</span>
        </span>
        <span className="text-ink-3 text-note">可见：{scopesText(visibleScopes) || '无'}</span>
      </p>
      <ConfirmButton
        variant="ghost"
        size="sm"
        confirmText="确认解除关系？"
        disabled={isBusy || families.isPlaceholderData || isGuestPreview()}
        onConfirm={() =>
          write(() => revokeGuardianLink(id, version, '教师解除家长关系'), '家长关系已解除。', '解除家长关系失败')
        }
      >
        解除关系
      </ConfirmButton>
    </li>
  );
}
