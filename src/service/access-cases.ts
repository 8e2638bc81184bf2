import type { BuiltTeacher } from '#core/service/testing.ts';

/** The roles of the platform's console behind each group that an endpoint of it is for. */
export const CONSOLE_GROUPS = {
  OPERATORS: ['viewer', 'operator', 'admin'],
  EDITORS: ['operator', 'admin'],
  OPERATOR_ADMINS: ['admin'],
} as const;

/** Who may use an endpoint, and a request that only the missing right can refuse. */
export interface AccessCase {
  /**
   * ANYONE: everybody who is signed in, and it answers only what is theirs. ONESELF: the same, but it may refuse a
   * change for want of a proof or a code. TEACHERS: all who teach the class. LEADERS: its homeroom teacher and the
   * school's administrators. ADMINS: these administrators alone, and everybody in their own account. SCHOOL: the
   * school's administrators, whatever role the page works in; nobody in a personal account. MEMBERS: everybody at the
   * school. HOLDER: whoever has the token in its path. CIRCLE: the members of a circle, and AUTHOR: whoever made the
   * record; the people of the test are neither. OPERATORS: everybody in the platform's console; EDITORS: all there but
   * viewers; OPERATOR_ADMINS: its administrators.
   */
  for:
    | 'ANYONE'
    | 'ONESELF'
    | 'TEACHERS'
    | 'LEADERS'
    | 'ADMINS'
    | 'SCHOOL'
    | 'MEMBERS'
    | 'HOLDER'
    | 'CIRCLE'
    | 'AUTHOR'
    | keyof typeof CONSOLE_GROUPS;
  /** Leads into the console, and so works before it is open. */
  opensConsole?: true;
  /** Counts every role that the user holds, not only the one in which the page works. */
  inEveryRole?: true;
  /** `:classId` and `:studentId` in a text stand for those of the test, `:visitorId` for who asks. */
  body?: unknown;
  /** In place of `body`, for an endpoint that takes a file, or a form with one. */
  file?: Uint8Array<ArrayBuffer> | FormData;
  query?: string;
  /** Further headers, as `If-Match`. */
  headers?: Record<string, string>;
}

/** By endpoint, written as declared: "PATCH /api/kelvo/v1/roster/classes/:classId". */
export type AccessCases = Record<string, AccessCase>;

/**
 * A text that only those who teach the class may read. The answers to people who look after it for a department must
 * not hold it.
 */
export const FOR_TEACHERS = '只给任课教师看';

/** The class that the cases are tried with: another teacher's, for nearly everybody who asks. */
export interface MadeClass {
  accountId: string;
  classId: string;
  studentId: string;
  homeroom: BuiltTeacher;
}
