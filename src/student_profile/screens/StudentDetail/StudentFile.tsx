/*
 * Reads one student's record and page data, settles what may be done, and gives the result to the
 * header, the tab panel, the sections beside it and the dialogs through `StudentPageProvider`.
 * Until the record is there, the last student's header stands in and `isCurrent` is false, which
 * holds back whatever would act on a student. The tab and the rest of the view belong to the
 * parent, while unlocked details, the issued login and the open dialog live here and go when the
 * id changes.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { demoQuerySuffix, isGuestPreview } from '#core/guest/guest-preview.ts';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { PageShell, phoneActionBar } from '#core/kit/PageShell.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { Tabs } from '#core/kit/Tabs.tsx';
import { useDialogs } from '#core/kit/use-dialogs.ts';
import { usePhone } from '#core/kit/use-phone.ts';
import { messageOf } from '#core/request/errors.ts';
import { setSelectedClassId } from '#core/request/request-context.ts';
import type { StudentRecord } from '#roster/contract.ts';
import { StudentGuardianInvitePanel } from '#roster/parts/StudentGuardianInvitePanel.tsx';
import { isOrdinaryClass } from '#roster/parts/use-page-class.ts';
import type { IssuedStudentCredential } from '../../contract/student-credentials.ts';
import type { UnlockedDetail } from '../../model/private-detail.ts';
import { StudentCredentialPanel } from './credentials/StudentCredentialPanel.tsx';
import { StudentHeader } from './header/StudentHeader.tsx';
import { Overview } from './overview/Overview.tsx';
import { type PageView, PROFILE_TABS } from './page-view.ts';
import { PrivateDetailSection } from './private-detail/PrivateDetailSection.tsx';
import { PrivateProfileSection } from './private-profile/PrivateProfileSection.tsx';
import { StudentDialogs } from './StudentDialogs.tsx';
import { StudentFailure } from './StudentFailure.tsx';
import { BasicInformation } from './sections/BasicInformation.tsx';
import { TAB_SECTIONS } from './sections/TabSections.tsx';
import { Timeline } from './sections/Timeline.tsx';
import { type StudentDialog, StudentPageProvider, type StudentSecrets, useStudentPage } from './student-page.ts';
import { useStudentReads } from './use-student-reads.ts';

interface StudentFileProps {
  studentId: string;
  /** Whose header stays to be looked at until the record of this student is there. */
  lastStudent: StudentRecord | undefined;
  onStudent: (student: StudentRecord) => void;
  /** The class that was selected before this page. */
  cameFromId: string | null;
  view: PageView;
  onView: (change: Partial<PageView>) => void;
}

/** Everything about one student: it begins anew with each, so that nothing of one can meet another. */
export function StudentFile({ studentId, lastStudent, onStudent, cameFromId, view, onView }: StudentFileProps) {
  const { record, page } = useStudentReads(studentId);
  const secrets = useStudentSecrets();
  const dialogs = useDialogs<StudentDialog>();
  // While this is false, `student` can be the one shown before, with another id than `studentId`.
  // Whatever reads, writes or reveals by `student.id` has to wait for it.
  const isCurrent = record.data !== undefined;
  const student = record.data ?? lastStudent;

  // Hands the record up to the parent, which outlives this component. After a change of id the
  // next instance receives it as `lastStudent`.
  useEffect(() => {
    if (record.data) onStudent(record.data);
  }, [record.data, onStudent]);

  // Whatever is opened from here is about this class.
  const classId = record.data?.class?.id;
  // Without a record, or for a student in no class, `classId` is undefined and matches nothing, so
  // the selection stays as it was.
  const isReached = page.classes.some(({ id }) => id === classId);
  useEffect(() => {
    if (classId && isReached) setSelectedClassId(classId);
  }, [classId, isReached]);

  // From a club's list the way back leads to the club.
  const club = page.classes.find((one) => one.id === cameFromId && !isOrdinaryClass(one));
  // The right to evaluate can also come from the club, but only if the effect above has not moved
  // the selection to the student's own class.
  const mayEvaluate = page.mayEvaluate || (club !== undefined && !isReached); // there the club stays selected
  // Coming from a club with the id c7 gives /class/roster?classId=c7. Otherwise the path ends in
  // the demo suffix.
  const rosterPath = `/class/roster${club ? `?classId=${club.id}` : demoQuerySuffix()}`;

  // Has to come before the test of `student`, or the last student's header would hide the failure.
  // While a new attempt is running the failure gives way to whatever can be shown meanwhile.
  if (record.isError && !record.isFetching) {
    return <StudentFailure message={messageOf(record.error, '暂时无法读取学生档案')} />;
  }
  if (!student) return <StatusPanel tone="loading" title="正在读取学生档案…" />;
  // The profile can arrive before the record. It is held at loading until then, so that one
  // student's cards don't stand below another's header.
  const profile = isCurrent ? page.profile : { kind: 'loading' as const };
  // The values after `...page` replace those of the same name in it, so `mayEvaluate` and
  // `profile` must stay behind the spread.
  return (
    <StudentPageProvider
      value={{ ...page, mayEvaluate, profile, student, isCurrent, rosterPath, ...secrets, show: dialogs.show }}
    >
      <div data-page-shell-contract="mobile-card-rules-v1" className="@container">
        <PageShell
          header={
            <div className="mb-3 max-md:mb-0">
              <StudentHeader />
            </div>
          }
        >
          {isGuestPreview() && (
            <p role="status" className="text-small max-md:px-4">
              本地演示数据 · 只读，不写入服务端。
            </p>
          )}
          <Tabs
            id="student-detail"
            ariaLabel="学生详情分类"
            tabs={PROFILE_TABS}
            value={view.tab}
            onChange={(tab) => onView({ tab })}
            className="max-md:justify-between max-md:gap-2 max-md:bg-sheet max-md:px-4"
          />
          <Panel view={view} onView={onView} />
          {isCurrent && <OfThisStudent tab={view.tab} />}
        </PageShell>
        {isCurrent && <StudentDialogs open={dialogs.open} onClose={dialogs.close} />}
        <PhoneBar />
      </div>
    </StudentPageProvider>
  );
}

/**
 * The ids share the prefix given to `Tabs` as its `id`: the tab family belongs to
 * student-detail-panel-family and is named by student-detail-tab-family. A change of one prefix
 * needs the other.
 */
const panelProps = (tab: PageView['tab']) => ({
  id: `student-detail-panel-${tab}`,
  role: 'tabpanel',
  'aria-labelledby': `student-detail-tab-${tab}`,
});

/**
 * Held above the tabs and dialogs, so a login issued in the phone drawer is still there in the
 * panel on the page, and the reverse. The key on `StudentFile` clears both values at a change of
 * student.
 */
function useStudentSecrets(): StudentSecrets {
  const [detail, setDetail] = useState<UnlockedDetail | null>(null);
  const [issuedLogin, setIssuedLogin] = useState<IssuedStudentCredential | null>(null);
  return { detail, setDetail, issuedLogin, setIssuedLogin };
}

/** What the school knows, by the tab. On phones the timeline comes before the cards. */
function Panel({ view, onView }: Pick<StudentFileProps, 'view' | 'onView'>) {
  // The early return for the overview also narrows `tab` to the keys with which `TAB_SECTIONS` is
  // indexed below.
  const { tab } = view;
  if (tab === 'overview') {
    return (
      <>
        <div {...panelProps(tab)} className="order-4">
          <Overview view={view} onView={onView} />
        </div>
        <Timeline className="order-5 max-md:order-3" />
      </>
    );
  }
  const label = PROFILE_TABS.find(({ value }) => value === tab)?.label;
  return (
    <>
      <div {...panelProps(tab)} className="order-4 max-md:order-2">
        <Sheet aria-labelledby="student-profile-360-title">
          <SheetHead title={<span id="student-profile-360-title">{label}</span>} />
          {TAB_SECTIONS[tab]()}
        </Sheet>
      </div>
      {tab === 'behavior' && <Timeline className="order-5 max-md:order-3" />}
    </>
  );
}

/** What can be opened, unlocked or changed beside the panel. */
function OfThisStudent({ tab }: { tab: PageView['tab'] }) {
  const { student, mayManage, show } = useStudentPage();
  // A form stands on the page when there is room, and on phones behind a card that opens its
  // drawer. Only one of the two places is used at a time.
  const isPhone = usePhone();
  const isActive = student.status !== 'ARCHIVED';
  const isArchiveTab = tab === 'archive';
  // Credentials and invitations need both: an archived student gets neither, whatever the rights.
  const maySettle = isActive && mayManage;
  // The order classes set the sequence on the page, not the order of this markup: the private
  // detail, order 5, stands below the credentials, order 4, though it is written first.
  return (
    <>
      {isArchiveTab && <BasicInformation className="order-3" />}
      <Kept isShown={isArchiveTab} className="order-3">
        <PrivateProfileSection />
      </Kept>
      {!isPhone && (
        <Kept isShown={isArchiveTab} className="order-5">
          <PrivateDetailSection />
        </Kept>
      )}
      {maySettle && !isPhone && (
        <Kept isShown={isArchiveTab} className="order-4">
          <Sheet>
            <SheetPart className="border-t-0">
              <StudentCredentialPanel studentId={student.id} />
            </SheetPart>
          </Sheet>
        </Kept>
      )}
      {maySettle && isPhone && isArchiveTab && (
        <ActionCard title="学生登录凭证" line="签发或重置激活码" onOpen={() => show('credentials')} />
      )}
      {maySettle && tab === 'family' && (
        <div id="student-guardian-binding" className="order-4">
          {isPhone ? (
            <ActionCard title="邀请家长" line="填写邀请信息" onOpen={() => show('invite-guardian')} />
          ) : (
            <Sheet>
              <SheetPart className="border-t-0">
                <StudentGuardianInvitePanel studentId={student.id} />
              </SheetPart>
            </Sheet>
          )}
        </div>
      )}
    </>
  );
}

/** Begins when it is first shown and goes on behind the other tabs: what was unlocked or issued there stays. */
function Kept({ isShown, className, children }: { isShown: boolean; className: string; children: ReactNode }) {
  // Starting on the overview this is false and the archive sections aren't mounted, so they read
  // nothing yet. Opening the archive sets it to true, and on leaving the children are hidden but
  // keep their state.
  const [wasShown, setWasShown] = useState(isShown);
  // Set during rendering, so React renders again at once and the first visit shows no empty frame.
  // The test of `wasShown` keeps this from looping.
  if (isShown && !wasShown) setWasShown(true);
  return (
    wasShown && (
      <div hidden={!isShown} className={classNames('empty:hidden', className)}>
        {children}
      </div>
    )
  );
}

/**
 * The whole row is the button, so a touch anywhere on it opens the dialog.
 */
function ActionCard({ title, line, onOpen }: { title: string; line: string; onOpen: () => void }) {
  return (
    <Sheet className="order-4">
      <button type="button" onClick={onOpen} className="flex min-h-14 w-full items-center gap-3 px-4 py-2.5 text-left">
        <span className="min-w-0 flex-1">
          <span className="block font-semibold text-ink">{title}</span>
          <span className="block text-note">{line}</span>
        </span>
        <span className="text-primary">打开</span>
      </button>
    </Sheet>
  );
}

function PhoneBar() {
  const { student, isCurrent, mayManage, show } = useStudentPage();
  // Guests get a line of text in place of the button. With neither, the bar has no children and
  // `empty:hidden` takes it away.
  const mayInvite = student.status !== 'ARCHIVED' && mayManage;
  // `|| undefined` leaves the attribute out, where false would be written as the text "false". The
  // button waits for `isCurrent` because the dialogs are mounted only then, and the name in the
  // header may still be the former student's.
  return (
    <div
      data-mobile-fixed-actions
      data-desktop-page-actions={isGuestPreview() || mayInvite || undefined}
      className={classNames(phoneActionBar, 'empty:hidden md:hidden')}
    >
      {isGuestPreview() ? (
        <p className="py-2.5 text-small">本地演示只读，不提供写入操作</p>
      ) : (
        mayInvite && (
          <Button disabled={!isCurrent} onClick={() => show('invite-guardian')}>
            邀请家长
          </Button>
        )
      )}
    </div>
  );
}
