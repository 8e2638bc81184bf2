/*
 * Gathers what the workspace has to report into one sheet: buttons for vacant positions on the
 * left, errors, messages and the state of the sync on the right. Vacancies are worked out from the
 * store on each render, while the sync text and version come ready from the chart. The buttons
 * hand over to the workspace, which opens the appointment, or to the desk, which settles a
 * conflict or retries.
 */
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Sheet } from '#core/kit/Sheet.tsx';
import { getCadreAssignments, rolesOf } from '../../model/cadre/cadre-store.ts';
import { PageError } from './PageError.tsx';
import { useCadreWorkspace } from './workspace.ts';

/**
 * With eight vacant positions, six become buttons and the text after them counts the other 2.
 */
const MOST_SHOWN = 6;

/** What is still to be done, what was done last, and whether the service has it. */
export function OfficersStatus() {
  const { chart, desk, mayEdit, isLocked, pageError, message, open, selectRole } = useCadreWorkspace();
  const { store, sync, syncText, version } = chart;
  // Vacant means that no assignment in the store belongs to the position, so its button goes as
  // soon as someone is appointed.
  const vacant = rolesOf(store).filter((role) => getCadreAssignments(store.assignments, role).length === 0);
  // All three colour the line as a warning, but only 'pending' and 'conflict' bring a button;
  // 'error' has the text alone.
  const isTrouble = sync === 'error' || sync === 'pending' || sync === 'conflict';
  // Parts that don't apply are false or empty and are filtered out before the join. With no
  // syncText, version 3, sync not disabled and a read-only account, the line reads '云端版本 3 ·
  // 当前账号仅可查看'.
  const syncLine = [
    syncText,
    version > 0 && sync !== 'disabled' && `云端版本 ${version}`,
    !mayEdit && '当前账号仅可查看',
  ];
  // A version alone doesn't keep the sheet: without syncText an editor gets no sync line, so the
  // sheet would be blank.
  if (vacant.length === 0 && !pageError && !message && !syncText && mayEdit) return null;

  return (
    <Sheet className="flex min-h-14 flex-wrap items-center gap-x-3 gap-y-2 px-5 py-2 max-md:px-4">
      {vacant.length > 0 ? (
        <>
          <span className="font-semibold text-small text-warn">待任命岗位</span>
          {vacant.slice(0, MOST_SHOWN).map((role, index) => (
            <Button
              // biome-ignore lint/suspicious/noArrayIndexKey: the focus comes back to the next vacant position
              key={index}
              variant="secondary"
              size="sm"
              disabled={isLocked}
              onClick={() => {
                // The position goes to both calls: it becomes the selected one on the page and the
                // subject of what opens.
                selectRole(role);
                open('appointment', { role });
              }}
            >
              {role}
            </Button>
          ))}
          {vacant.length > MOST_SHOWN ? (
            <span className="text-ink-3 text-small">另有 {vacant.length - MOST_SHOWN} 个</span>
          ) : null}
        </>
      ) : null}
      {/* Two lines fit into the sheet as it is: nothing below moves with a message. */}
      <div className="ml-auto flex flex-col items-end text-note">
        <PageError />
        <p role="status" className="text-good empty:hidden">
          {message}
        </p>
        <div className="flex flex-wrap items-center justify-end gap-x-3 gap-y-1">
          {syncText || !mayEdit ? (
            <p role="status" className={classNames(isTrouble ? 'text-warn' : 'text-ink-3')}>
              {syncLine.filter(Boolean).join(' · ')}
            </p>
          ) : null}
          {sync === 'conflict' ? (
            <Button variant="secondary" size="sm" onClick={desk.adoptShared}>
              刷新并采用云端
            </Button>
          ) : null}
          {sync === 'pending' ? (
            <Button variant="secondary" size="sm" onClick={desk.retry}>
              重试同步
            </Button>
          ) : null}
        </div>
      </div>
    </Sheet>
  );
}
