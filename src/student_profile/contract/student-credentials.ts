export interface StudentCredentialState {
  /** null: the student has no login yet. */
  loginAlias: string | null;
  /** Until the student has signed in with the password last issued. */
  temporaryPasswordAvailable: boolean;
}

export interface IssuedStudentCredential {
  loginAlias: string;
  temporaryPassword: string;
}
