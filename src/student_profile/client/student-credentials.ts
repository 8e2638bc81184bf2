import { DEMO_READ_ONLY_MESSAGE, isGuestPreview, requestGuestLogin } from '#core/guest/guest-preview.ts';
import { createDataClient } from '#core/request/data-client.ts';
import type { IssuedStudentCredential, StudentCredentialState } from '../contract/student-credentials.ts';

const request = createDataClient('学生登录凭证服务暂时不可用');
const pathOf = (studentId: string) => `/api/kelvo/v1/student/students/${encodeURIComponent(studentId)}/credentials`;

export async function getStudentCredential(studentId: string, signal?: AbortSignal): Promise<StudentCredentialState> {
  return (await request(pathOf(studentId), { signal })) as StudentCredentialState;
}

/** The password travels this once. */
export async function issueStudentCredential(studentId: string, parentPhone: string): Promise<IssuedStudentCredential> {
  if (isGuestPreview()) {
    requestGuestLogin();
    throw new Error(DEMO_READ_ONLY_MESSAGE);
  }
  const init = { method: 'POST', body: JSON.stringify({ parentPhone }) };
  return (await request(pathOf(studentId), init)) as IssuedStudentCredential;
}
