/** What refers to a file that only a browser knows of, so that the file stays: a todo not yet submitted, or a note about a class. */
export type CoursewareUse = 'TODO' | 'NOTE';

export interface CoursewareFile {
  id: string;
  name: string;
  mimeType: string;
  /** Bytes. */
  size: number;
  createdAt: string;
  expiresAt: string;
  /** Then it doesn't expire. */
  keptFor: CoursewareUse | null;
}

export interface CoursewareMessage {
  id: string;
  content: string;
  createdAt: string;
  expiresAt: string;
}

export interface CoursewareQuota {
  usedBytes: number;
  quotaBytes: number;
  /** Uploaded in this month, also what has been deleted since. */
  uploadUsedBytes: number;
  uploadQuotaBytes: number;
  /** What may still be uploaded now. */
  remainingBytes: number;
}

/** Files and short texts that a user passes from one of their devices to another. */
export interface CoursewareSpace {
  files: CoursewareFile[];
  messages: CoursewareMessage[];
  quota: CoursewareQuota;
}

export interface CoursewareUploadResult {
  file: CoursewareFile;
  quota: CoursewareQuota;
}

export const coursewareFileMaxBytes = 200 * 1024 * 1024;
export const coursewareMessageMaxLength = 5000;
export const coursewareRetentionDays = 7;
