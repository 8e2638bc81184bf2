/*
 * Calls the club service for clubs, their students and their staff. Lists are read page by page
 * where they may be long, and answers to reads pass through the readers of the contract. Writes go
 * through post, which also clears the cached list of classes; changes to a club itself go through
 * changeClubs, which then announces them. Changes to something that exists carry the version that
 * the caller saw.
 */
import { announceClassesChanged, clearClassListCache } from '#core/classes/workspace-classes.ts';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { createDataClient } from '#core/request/data-client.ts';
import {
  type Club,
  type ClubStaff,
  type ClubState,
  readClubMembers,
  readClubStaff,
  readClubs,
} from '../contract/clubs.ts';
import { readAllPages } from './all-pages.ts';

const CLUBS = '/api/kelvo/v1/clubs';
const request = createDataClient('社团服务暂不可用，请稍后重试。');

async function post(path: string, purpose: string, body: object): Promise<void> {
  // A new key for each call, so pressing a button twice makes two requests with different keys.
  const headers = { 'Idempotency-Key': `${purpose}:${randomUuidV4()}` };
  try {
    await request(CLUBS + path, { method: 'POST', headers, body: JSON.stringify(body) });
  } finally {
    clearClassListCache(); // a club stands among the classes; and a write without an answer may have arrived
  }
}

/**
 * The announcement comes only after a write that succeeded: if post throws, this line is not
 * reached, though the cache has been cleared by then.
 */
async function changeClubs(path: string, purpose: string, body: object): Promise<void> {
  await post(path, purpose, body);
  announceClassesChanged();
}

/**
 * 250 clubs take three requests, at offsets 0, 100 and 200; the last brings 50 and ends the
 * reading.
 */
export const listClubs = (status: ClubState, signal?: AbortSignal) =>
  readAllPages(100, async (page) => readClubs(await request(`${CLUBS}?status=${status}&${page}`, { signal })));

export const createClub = (name: string) => changeClubs('', 'club-create', { name, code: null });

/**
 * The change is both the last part of the path and part of the key, so its two values must stay
 * those that the service knows.
 */
export function changeClubState({ id, version }: Club, change: 'archive' | 'restore') {
  const reason = change === 'archive' ? '教师工作台归档' : '教师工作台恢复';
  return changeClubs(`/${id}/${change}`, `club-${change}`, { expectedVersion: version, reason });
}

export const listClubStudents = (clubId: string, status: ClubState, signal?: AbortSignal) =>
  readAllPages(200, async (page) =>
    readClubMembers(await request(`${CLUBS}/${clubId}/students?status=${status}&${page}`, { signal })),
  );

/**
 * No version is sent, as there is no membership yet that could have changed.
 */
export const addClubStudent = (clubId: string, studentId: string) =>
  post(`/${clubId}/students`, 'club-member-attach', { studentId, reason: '教师工作台加入社团' });

/**
 * The version is that of the membership, not that of the student or the club.
 */
type Membership = { id: string; membershipVersion: number };

export const archiveClubStudent = (clubId: string, { id, membershipVersion }: Membership) =>
  post(`/${clubId}/students/${id}/archive`, 'club-member-archive', {
    expectedMembershipVersion: membershipVersion,
    reason: '教师工作台归档成员',
  });

export const restoreClubStudent = (clubId: string, { id, membershipVersion }: Membership) =>
  post(`/${clubId}/students/${id}/restore`, 'club-member-restore', {
    expectedMembershipVersion: membershipVersion,
    reason: '教师工作台恢复成员',
  });

/**
 * A single request without pages, and only for staff who are active.
 */
export const listClubStaff = async (clubId: string, signal?: AbortSignal) =>
  readClubStaff(await request(`${CLUBS}/${clubId}/staff?status=ACTIVE`, { signal }));

export const addClubStaff = (clubId: string, userId: number) =>
  post(`/${clubId}/staff`, 'club-staff', { userId, role: 'CLUB_ADVISOR' });

/**
 * Here the version is that of the staff entry, sent as expectedVersion like that of a club.
 */
export const archiveClubStaff = (clubId: string, { id, version }: ClubStaff) =>
  post(`/${clubId}/staff/${id}/archive`, 'club-staff-archive', {
    expectedVersion: version,
    reason: '教师工作台归档指导关系',
  });
