import { PhoneConfirmation, PhonePage } from '#core/account/PhoneConfirmation.tsx';
import { confirmProfileAccess } from '#roster/client/private-profile.ts';

/** Opened by the phone that has scanned the code on a student's page. */
export default function ProfileAccessConfirm() {
  return (
    <PhonePage title="确认查看学生档案">
      <PhoneConfirmation
        purpose="查看学生档案"
        question="请确认你已获得授权，并仅为支持该学生查看其敏感档案信息。"
        confirmLabel="确认查看"
        done="已确认授权，请返回档案页查看敏感信息。"
        confirm={confirmProfileAccess}
      />
    </PhonePage>
  );
}
