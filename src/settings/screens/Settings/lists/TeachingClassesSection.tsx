/*
 * Lists the teaching classes of the session's organization for reading, with name, code, grade and
 * year. The outer component settles whether there is an organization at all and explains itself if
 * not; the inner one loads the data and draws the rows. Catalogue and classes are fetched as a
 * pair because gradeAndYear needs both for a label.
 */
import { Loaded, useLoad } from '#core/request/load.tsx';
import { useSession } from '#core/session/session.ts';
import { fetchSchoolCatalog, listFoundationClasses } from '#school/client/school-foundation.ts';
import { gradeAndYear } from '#school/model/class-labels.ts';
import { SettingsSection } from '../SettingsSection.tsx';
import { Waiting } from './EntryListSection.tsx';

async function readTeachingClasses(signal: AbortSignal) {
  // Both requests start at once and share the signal. If either fails the whole load fails, so no
  // row is drawn without its catalogue.
  const [catalog, classes] = await Promise.all([fetchSchoolCatalog(signal), listFoundationClasses(signal)]);
  return { catalog, classes };
}

export function TeachingClassesSection({ id }: { id: string }) {
  const schoolId = useSession().schoolContext?.organization.id;
  return (
    <SettingsSection id={id} title="教学班级" description="查看当前可访问的教学班级及学年学期信息。">
      {schoolId ? (
        <TeachingClasses schoolId={schoolId} />
      ) : (
        <p className="text-ink-3 text-small">此功能需要组织账号才能使用。</p>
      )}
    </SettingsSection>
  );
}

/**
 * A component of its own because hooks cannot be called conditionally: this way useLoad does not
 * run without an organization.
 */
function TeachingClasses({ schoolId }: { schoolId: string }) {
  // The reader takes no schoolId, but the key carries it to keep the data of different
  // organizations apart.
  const load = useLoad(['settings', 'teaching-classes', schoolId], readTeachingClasses);
  return (
    <Loaded
      load={load}
      name="教学班级"
      compact
      skeleton={<Waiting>加载中…</Waiting>}
      isEmpty={({ classes }) => classes.length === 0}
      empty={<p className="text-ink-3 text-small">暂无教学班级数据。</p>}
    >
      {({ catalog, classes }) => (
        <ul className="divide-y divide-line">
          {classes.map((record) => (
            <li key={record.id} className="flex min-h-10 flex-wrap items-center gap-x-3 py-1.5">
              <span className="text-ink">{record.name}</span>
              {record.code ? <span className="text-ink-3 text-note">{record.code}</span> : null}
              <span className="ml-auto text-small">{gradeAndYear(record, catalog)}</span>
            </li>
          ))}
        </ul>
      )}
    </Loaded>
  );
}
