/*
 * Turns a directory entry into the texts of a dialog, and those texts into the fields that are
 * sent. Null becomes an empty text on the way in, and blank text becomes null on the way out. The
 * fields don't include unitId, so a caller must take the department from the draft itself.
 */
import type { DirectoryEntry, DirectoryEntryFields } from '../contract/directory.ts';

/** What the dialog holds: texts, as they are typed. */
export interface DirectoryEntryDraft {
  displayName: string;
  title: string;
  staffNo: string;
  email: string;
  phone: string;
  avatarUrl: string;
  /** The main department; empty for none. */
  unitId: string;
  reason: string;
}

export const newEntryDraft = (unitId: string): DirectoryEntryDraft => ({
  ...{ displayName: '', title: '', staffNo: '', email: '', phone: '', avatarUrl: '' },
  unitId,
  reason: '新增学校通讯录成员',
});

/**
 * The primary unit wins, then the first one listed; an entry without units gets an empty unitId.
 */
export function draftOf(entry: DirectoryEntry): DirectoryEntryDraft {
  const { displayName, title, staffNo, email, phone, avatarUrl, units } = entry;
  return {
    displayName,
    title: title ?? '',
    staffNo: staffNo ?? '',
    email: email ?? '',
    phone: phone ?? '',
    avatarUrl: avatarUrl ?? '',
    unitId: (units.find(({ isPrimary }) => isPrimary) ?? units[0])?.organizationUnitId ?? '',
    reason: '更新学校通讯录成员',
  };
}

/**
 * " A1 " is sent as "A1" and "  " as null. A blank displayName stays an empty text, since that
 * field can't be null.
 */
export function fieldsOf(draft: DirectoryEntryDraft): DirectoryEntryFields {
  const textOrNull = (text: string) => text.trim() || null;
  return {
    displayName: draft.displayName.trim(),
    title: textOrNull(draft.title),
    staffNo: textOrNull(draft.staffNo),
    email: textOrNull(draft.email),
    phone: textOrNull(draft.phone),
    avatarUrl: textOrNull(draft.avatarUrl),
    reason: draft.reason.trim(),
  };
}
