/*
 * Asks on the phone whether grades may be viewed and hands `confirmGradeAccess` to the
 * confirmation, or, while `GRADE_ACCESS_QR_ENABLED` is off, only says that scanning is not open
 * yet.
 */
import { PhoneConfirmation, PhonePage } from '#core/account/PhoneConfirmation.tsx';
import { confirmGradeAccess } from '../../client/grade-access.ts';
import { GRADE_ACCESS_QR_ENABLED } from '../../contract/grade-access.ts';

/** Opened by the phone that has scanned the code of the grade centre. */
export default function GradeAccessConfirm() {
  return (
    <PhonePage title="确认查看成绩中心">
      {GRADE_ACCESS_QR_ENABLED ? (
        <PhoneConfirmation
          purpose="查看成绩"
          question="成绩包含学生个人学习表现，请确认你已获得授权，并仅为教学需要查看。"
          confirmLabel="确认查看成绩"
          done="已确认授权，请返回成绩中心查看成绩。"
          confirm={confirmGradeAccess}
        />
      ) : (
        <p>成绩扫码授权暂未开放，请直接返回成绩中心。</p>
      )}
    </PhonePage>
  );
}
