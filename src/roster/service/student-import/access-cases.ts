import type { AccessCases } from '#service/access-cases.ts';

const IMPORT = '/api/kelvo/v1/student-import';

function listToPreview() {
  const form = new FormData();
  form.set('file', new File(['学号,姓名\n1,孙逸'], '名单.csv'));
  return form;
}

export const studentImportAccess: AccessCases = {
  [`GET ${IMPORT}/rules`]: { for: 'ANYONE' },
  [`GET ${IMPORT}/template`]: { for: 'ANYONE' },
  [`POST ${IMPORT}/smart-preview`]: { for: 'ANYONE', file: listToPreview() },
  [`POST ${IMPORT}/precheck`]: {
    for: 'LEADERS',
    body: {
      templateVersion: '',
      sourceFingerprint: '',
      classId: ':classId',
      rows: [{ sourceRowRef: 'row-1', originalRowNumber: 1, studentNo: '1', fullName: '孙逸' }],
    },
  },
  [`GET ${IMPORT}/tasks/:taskId/rows`]: { for: 'LEADERS' },
  [`GET ${IMPORT}/tasks/:taskId/error-file`]: { for: 'LEADERS' },
  [`POST ${IMPORT}/tasks/:taskId/commit`]: { for: 'LEADERS', body: {} },
};
