/*
 * Tells the user how many teaching duties they hold and links to the pages where colleagues are
 * invited and assigned.
 */
import { isDemoBuild } from '#core/request/transport.ts';
import { useSession } from '#core/session/session.ts';
import { SettingsSection } from '../SettingsSection.tsx';
import { PageLink } from './PageLink.tsx';

/**
 * Roles counted as teaching; any other role context is left out of the number.
 */
const TEACHING = ['SUBJECT_TEACHER', 'HOMEROOM_TEACHER', 'TEACHER'];

export function ColleaguePermissionsSection() {
  const { schoolContext } = useSession();
  // With contexts SUBJECT_TEACHER, HOMEROOM_TEACHER and one other role this gives 2; without a
  // school context it gives 0.
  const duties = schoolContext?.roleContexts.filter(({ role }) => TEACHING.includes(role)).length ?? 0;
  return (
    <SettingsSection
      title="同事权限（科任老师）"
      description={`管理协作教师的邀请、任教关系（班级 + 学科）与撤销归档。组织管理员可管理全组织，班主任可管理本班。当前可见 ${isDemoBuild ? 2 : duties} 项教师职责。`}
    >
      <div className="flex flex-wrap gap-x-4 gap-y-2">
        <PageLink to="/school/directory/invitations">邀请协作教师</PageLink>
        <PageLink to="/class/collaboration">任教关系管理</PageLink>
      </div>
    </SettingsSection>
  );
}
