/*
 * Shows the student officers of a chosen class and lets a user grant, edit or revoke their
 * offices. One desk from useCadreGrants is shared by the form, the rows and the reason dialog, so
 * a click in a row reaches the form or the dialog through that common state. Editing fills the
 * form, whose submit then asks for a reason; revoking goes straight to the dialog. The actual
 * write of a change or a revocation starts only when the dialog is confirmed.
 */
import { type CadreGrant, CadreGrantRoleLabels } from '#class_org/contract/cadre-grants.ts';
import { Button } from '#core/kit/Button.tsx';
import { Spinner } from '#core/kit/Spinner.tsx';
import { Loaded } from '#core/request/load.tsx';
import { GrowthReasonDialog } from '#growth/parts/GrowthReasonDialog.tsx';
import { SettingsSection } from '../SettingsSection.tsx';
import { CadreRoleBadge } from './CadreRoleBadge.tsx';
import { GrantForm } from './GrantForm.tsx';
import { cadreAbilityLabel } from './grant-form.ts';
import { type CadreGrantsDesk, useCadreGrants } from './use-cadre-grants.ts';

/**
 * Call the hook once here and hand the desk down: a second call in a child would hold its own form
 * and question, and the rows would no longer drive them.
 */
export function CadrePermissionsSection() {
  const desk = useCadreGrants();
  const { load, isBusy, picker } = desk;
  // Shared by two cases: no class is chosen yet, so nothing is loaded, or the loaded class has no
  // grants.
  const none = <p className="text-ink-3 text-small">还没有设置班干部，选择班级、学生和角色后保存即可。</p>;
  return (
    <SettingsSection
      title="班干部权限"
      description="设置班长、科代表、小组长，并为角色开放考勤 / 作业的编辑与提交能力；班主任或组织管理员可管理本班。"
    >
      <p className="mb-3 text-ink-3 text-note">
        目前只保存授权；学生端登录即将开放，届时班干部可按这里的授权登记考勤、作业与积分。
      </p>
      <GrantForm desk={desk} />
      <h4 className="mt-5 mb-1 flex items-center gap-2 font-semibold text-ink">
        已设置的班干部
        {load.isFetching ? <Spinner /> : null}
      </h4>
      {picker.selectedClassId ? (
        <Loaded
          load={load}
          name="班干部权限"
          compact
          skeleton={<div className="h-10" />}
          isEmpty={({ grants }) => grants.length === 0}
          empty={none}
        >
          {({ grants }) => (
            <ul className="divide-y divide-line">
              {grants.map((grant) => (
                <GrantRow
                  key={grant.id}
                  grant={grant}
                  disabled={isBusy}
                  onEdit={() => desk.edit(grant)}
                  onRevoke={() => desk.revoke(grant)}
                />
              ))}
            </ul>
          )}
        </Loaded>
      ) : (
        none
      )}
      <ReasonQuestion desk={desk} />
    </SettingsSection>
  );
}

/**
 * Holds no state of its own. Both buttons are blocked while any write of the desk runs, not just
 * one for this row.
 */
function GrantRow({
  grant,
  disabled,
  onEdit,
  onRevoke,
}: {
  grant: CadreGrant;
  disabled: boolean;
  onEdit: () => void;
  onRevoke: () => void;
}) {
  const { role, studentName, studentNo, subjectName, abilities, expiresAt } = grant;
  // An empty name falls back too, and the result also names the buttons for screen readers, where
  // several rows would otherwise all read alike.
  const name = studentName || '未命名学生';
  return (
    <li className="flex flex-wrap items-center gap-x-3 gap-y-1 py-2">
      <CadreRoleBadge role={role} />
      <div className="min-w-0 flex-1 basis-48">
        <p className="text-ink">
          <span className="font-semibold">{name}</span>{' '}
          <span className="text-ink-3 text-note">
            {studentNo}
            {subjectName ? ` · ${subjectName}` : ''}
          </span>
        </p>
        <p className="text-note">
          {abilities.map(cadreAbilityLabel).join('、')}
          {expiresAt ? ` · 至 ${new Date(expiresAt).toLocaleDateString('zh-CN')}` : ''}
        </p>
      </div>
      <span className="-mr-2.5 ml-auto flex">
        <Button variant="ghost" size="sm" aria-label={`编辑${name}`} disabled={disabled} onClick={onEdit}>
          编辑
        </Button>
        <Button once variant="ghost" size="sm" aria-label={`撤销${name}`} disabled={disabled} onClick={onRevoke}>
          撤销
        </Button>
      </span>
    </li>
  );
}

/**
 * Open exactly while the desk holds a question. A failed write leaves the question in place, so
 * the dialog stays open with the typed reason and shows the message as its error.
 */
function ReasonQuestion({ desk }: { desk: CadreGrantsDesk }) {
  const { question } = desk;
  const isRevocation = question?.kind === 'revoke';
  // Joins the student and the office for the title of a revocation; without a question it is
  // empty, as the closed dialog still renders.
  const officer = question
    ? `${question.grant.studentName || '该学生'}的${CadreGrantRoleLabels[question.grant.role]}`
    : '';
  return (
    <GrowthReasonDialog
      open={question !== null}
      title={isRevocation ? `撤销${officer}权限？` : '变更班干部权限'}
      description={isRevocation ? '请填写原因（至少 2 个字符）' : '请填写变更原因（至少 2 个字符）'}
      reason={question?.reason ?? ''}
      submitLabel={isRevocation ? '撤销' : '保存修改'}
      busy={desk.isBusy}
      error={desk.message}
      onOpenChange={(open) => !open && desk.cancelQuestion()}
      onReasonChange={desk.setReason}
      onConfirm={desk.answer}
    />
  );
}
