/*
 * Lets a user with a school context pick a default class from those that are both in the school's
 * foundation list and within her reach. ClassChoice joins three sources: the saved teaching
 * preferences, the classes from useClasses, and the school's catalog and class list, which load
 * together. It shows an error, a spinner or an empty note before the Select appears. A choice is
 * written into the stored preferences, and then the change of classes is announced.
 */
import { useClasses } from '#core/classes/use-classes.ts';
import { announceClassesChanged } from '#core/classes/workspace-classes.ts';
import { Select } from '#core/kit/Select.tsx';
import { Spinner } from '#core/kit/Spinner.tsx';
import { messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { useSession } from '#core/session/session.ts';
import { fetchSchoolCatalog, listFoundationClasses } from '#school/client/school-foundation.ts';
import { gradeAndYear } from '#school/model/class-labels.ts';
import { useSavedChange } from '../../../parts/use-saved-change.ts';
import { SettingsSection } from '../SettingsSection.tsx';

/** The class that stands first wherever one is chosen. */
export function DefaultClassSetting({ ownerId }: { ownerId: string | null }) {
  // ClassChoice mounts only when there is a school, so its loads never start for a personal
  // account and schoolId is never missing there.
  const { schoolContext } = useSession();
  return (
    <SettingsSection title="默认班级" description="选择默认教学班级，发布作业等操作时自动带入。">
      <div className="mt-2">
        {schoolContext ? (
          <ClassChoice ownerId={ownerId} schoolId={schoolContext.organization.id} />
        ) : (
          <p className="text-small">此功能需要组织账号才能使用。个人账号可忽略默认班级设置。</p>
        )}
      </div>
    </SettingsSection>
  );
}

function ClassChoice({ ownerId, schoolId }: { ownerId: string | null; schoolId: string }) {
  const { value, loading, isSaving, status, failure, change } = useSavedChange(
    ownerId,
    'personal.teachingPreferences',
    {
      saved: '已保存',
      keptHere: '已保存',
      failed: '保存失败',
    },
  );
  const { data: reached } = useClasses();
  // The key holds schoolId, so another school's classes load under another key. Promise.all fails
  // as soon as either request does, so the labels below never work with a class list that lacks
  // its catalog.
  const { data, error } = useLoad(['school-classes', schoolId], async (signal) => {
    const [catalog, classes] = await Promise.all([fetchSchoolCatalog(signal), listFoundationClasses(signal)]);
    return { catalog, classes };
  });
  // This comes before the test for data: a first load that failed has no data, and the spinner
  // would otherwise hide the message.
  if (error) {
    return (
      <p role="alert" className="text-bad text-small">
        {messageOf(error, '数据加载失败')}
      </p>
    );
  }
  if (!data || !reached || loading) {
    return (
      <p className="flex items-center gap-2 text-small">
        <Spinner />
        加载中…
      </p>
    );
  }
  // The first place is of use only to a class that she can open.
  const classes = data.classes.filter((one) => reached.some(({ id }) => id === one.id));
  if (classes.length === 0) return <p className="text-small">暂无教学班级数据。</p>;
  // A stored default that is no longer in the list shows as unset, but nothing is written until
  // she chooses. With classes B and C left and A stored, chosen is null and the Select stands on
  // 'none'.
  const chosen = classes.some(({ id }) => id === value.defaultClassId) ? value.defaultClassId : null;

  async function choose(classId: string) {
    // The spread keeps the other teaching preferences, such as classStudentNumberLength, which
    // live under the same key. The announcement waits for the change to settle, so a listener that
    // reads the preference again does not come too early.
    await change((stored) => ({ ...stored, defaultClassId: classId === 'none' ? null : classId }));
    announceClassesChanged();
  }

  return (
    <div className="flex flex-wrap items-center gap-3">
      <Select
        aria-label="选择默认班级"
        className="w-80 max-w-full"
        value={chosen ?? 'none'}
        aria-disabled={isSaving}
        onChange={({ target }) => choose(target.value)}
      >
        <option value="none">未设置</option>
        {classes.map((record) => (
          <option key={record.id} value={record.id}>
            {record.name} · {gradeAndYear(record, data.catalog)}
          </option>
        ))}
      </Select>
      {isSaving ? <Spinner /> : null}
      <p role="status" className="text-good text-small">
        {status}
      </p>
      {failure ? (
        <p role="alert" className="text-bad text-small">
          {failure}
        </p>
      ) : null}
    </div>
  );
}
