/*
 * Frames the private profile in a sheet: collapsed at first on a phone, laid open under a heading
 * elsewhere. The view and the unlock dialog share one `usePrivateProfile`, so what the dialog
 * unlocks appears in the view.
 */
import { Button } from '#core/kit/Button.tsx';
import { CollapsibleSection } from '#core/kit/CollapsibleSection.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { usePhone } from '#core/kit/use-phone.ts';
import { useStudentPage } from '../student-page.ts';
import { PrivateProfileView } from './PrivateProfileView.tsx';
import { UnlockDialog } from './UnlockDialog.tsx';
import { usePrivateProfile } from './use-private-profile.ts';

/** What teachers have observed for the seating plan: closed until one says what for. */
export function PrivateProfileSection() {
  const { student } = useStudentPage();
  // Called above the choice of layout, so the grant and an unfinished edit survive a change
  // between phone and wide screen.
  const access = usePrivateProfile();
  const isPhone = usePhone();
  // The same content serves both layouts. The phone layout has no unlock button in its head; there
  // the button inside the locked view is the way in.
  const content = (
    <SheetPart>
      <PrivateProfileView access={access} />
    </SheetPart>
  );
  return (
    <Sheet aria-label="学生私密画像">
      {isPhone ? (
        <CollapsibleSection
          storageKey={`student-profile-private.${student.id}`}
          initiallyOpen={false}
          toggleLabel="展开或收起学生私密画像"
          summary={
            <>
              <h2 className="font-semibold text-ink text-lead">学生私密画像</h2>
              <p className="text-note">确认用途后查看或维护</p>
            </>
          }
        >
          {content}
        </CollapsibleSection>
      ) : (
        <>
          <SheetHead
            title="学生私密画像"
            description={`默认仅显示非敏感摘要；具体维度需服务端允许并经过一次明确确认。${access.mayEdit ? '本次短时授权支持调整基础维度。' : '仅支持只读查看。'}`}
          >
            {access.view === 'locked' && access.mayUnlock && (
              <Button variant="secondary" onClick={access.openDialog}>
                确认后查看
              </Button>
            )}
          </SheetHead>
          {content}
        </>
      )}
      <UnlockDialog access={access} />
    </Sheet>
  );
}
