/*
 * Lays out the student's full record as two lists of rows, with a lock in place of each value that
 * is not there. The button starts `ask`, the dialog shows how it goes, and the hook stores the
 * result in the shared page state. From there it returns as `detail` and fills the rows.
 */
import { Lock, ScanLine } from 'lucide-react';
import { Button } from '#core/kit/Button.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { type DetailRow, detailRows, healthRows } from '../../../model/private-detail.ts';
import { useStudentPage } from '../student-page.ts';
import { DetailAccessDialog } from './DetailAccessDialog.tsx';
import { useDetailAccess } from './use-detail-access.ts';

/** What only a confirmation on the teacher's phone opens. */
export function PrivateDetailSection() {
  const { student, detail, mayManage } = useStudentPage();
  // Called here and not inside the dialog, because the button and the dialog must work on the same
  // ticket.
  const access = useDetailAccess();
  const isOpen = detail !== null;
  return (
    <Sheet aria-label="学生完整档案">
      <SheetHead
        title="学生完整档案"
        description="学段、入学方式、身份证号、健康档案等完整学生字段，需微信扫码授权后查看。"
      >
        {mayManage && (
          <Button variant="secondary" onClick={() => void access.ask()}>
            <ScanLine />
            {isOpen ? '重新扫码' : '扫码解锁'}
          </Button>
        )}
      </SheetHead>
      <SheetPart>
        <p className="mb-3 text-note">
          {isOpen
            ? '以下为扫码授权后的完整学生字段。'
            : mayManage
              ? '以下为完整学生字段，需微信扫码授权后查看。'
              : '以下为完整学生字段，只有班主任可以扫码查看。'}
        </p>
        <Rows rows={detailRows(student, detail)} isOpen={isOpen} />
      </SheetPart>
      <SheetPart>
        <h3 className="mb-3 font-semibold text-ink">健康档案</h3>
        <Rows rows={healthRows(detail)} isOpen={isOpen} />
      </SheetPart>
      <DetailAccessDialog access={access} />
    </Sheet>
  );
}

function Rows({ rows, isOpen }: { rows: DetailRow[]; isOpen: boolean }) {
  // A missing text has two meanings: before unlocking it is hidden, afterwards it was never filled
  // in. The hint tells them apart, for the tooltip and for screen readers. Only null or undefined
  // gets the lock, and labels serve as keys, so they must differ within one list.
  const hint = isOpen ? '未填写' : '扫码后查看';
  return (
    <dl className="grid grid-cols-4 gap-x-6 gap-y-3 max-xl:grid-cols-3 max-lg:grid-cols-2">
      {rows.map(({ label, text }) => (
        <div key={label}>
          <dt className="text-ink-3 text-note">{label}</dt>
          <dd className="text-ink">
            {text ?? (
              <span data-tooltip={hint} className="inline-flex py-1 text-ink-3">
                <Lock className="size-3.5" />
                <span className="sr-only">{hint}</span>
              </span>
            )}
          </dd>
        </div>
      ))}
    </dl>
  );
}
