import type { UseQueryResult } from '@tanstack/react-query';
import { createContext, use } from 'react';
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import type { ProfileSummary } from '#roster/contract/private-profile.ts';
import type { CockpitStudentRow } from '#roster/contract/roster-overview.ts';
import type { StudentRecord } from '#roster/contract.ts';
import type { IssuedStudentCredential } from '../../contract/student-credentials.ts';
import type { UnlockedDetail } from '../../model/private-detail.ts';
import type { ProfileLoadState } from '../../model/profile-cards.ts';

export type StudentDialog =
  | 'transfer'
  | 'archive'
  | 'restore'
  | 'delete'
  | 'basic-info'
  | 'honours'
  | 'growth-targets'
  | 'access-log'
  | 'invite-guardian'
  | 'credentials';

/** Secrets of the student on show. They live in the memory of this page and go with it. */
export interface StudentSecrets {
  /** What a phone has unlocked. */
  detail: UnlockedDetail | null;
  setDetail: (detail: UnlockedDetail | null) => void;
  /** Nobody can read its password again. */
  issuedLogin: IssuedStudentCredential | null;
  setIssuedLogin: (issued: IssuedStudentCredential | null) => void;
}

/** What the page knows of its student. Another student is another page: nothing kept below it outlives this one. */
export interface StudentPage extends StudentSecrets {
  student: StudentRecord;
  /**
   * False while the header still shows the student before, until the record of this one has come: nothing can be done
   * then.
   */
  isCurrent: boolean;
  /** The list that the page was opened from. */
  rosterPath: string;
  /** Of all classes that the user reaches; empty while they can't be read. */
  classes: ClassRecord[];
  profile: ProfileLoadState;
  /** The last days at school. */
  attendance: Pick<UseQueryResult<CockpitStudentRow['attendanceDays']>, 'data' | 'error' | 'isError'>;
  /** How complete the private profile is. */
  summary: Pick<UseQueryResult<ProfileSummary>, 'data' | 'error'>;
  /** False when the user isn't among those who keep the records of the student's class. */
  mayManage: boolean;
  /** The same for what everybody does who teaches the class. */
  mayFollowUp: boolean;
  mayEvaluate: boolean;
  rereadStudent: () => Promise<unknown>;
  rereadProfile: () => Promise<unknown>;
  rereadSummary: () => Promise<unknown>;
  show: (dialog: StudentDialog) => void;
}

const StudentPageContext = createContext<StudentPage | null>(null);
export const StudentPageProvider = StudentPageContext.Provider;

export function useStudentPage(): StudentPage {
  const page = use(StudentPageContext);
  if (!page) throw new Error('No student page around this part');
  return page;
}
