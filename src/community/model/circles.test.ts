/*
 * Checks the circle models on answers read by `readCircle`, so the reading and the rules for
 * membership and roles are tested together. The tests for joining and for file sizes build their
 * input by hand. Most cases sit at an edge: missing fields, unknown codes, competing matches and
 * the step from KB to MB.
 */
import { expect, test } from 'vitest';
import { type CircleSearchResult, readCircle } from '../contract/circles.ts';
import { circleMembershipState, shownRole } from './circle-membership.ts';
import { joinTarget } from './join-target.ts';
import { resourceSize } from './resource-texts.ts';

const circle = { id: 'c', name: '青禾', slug: 's', status: 'ACTIVE', createdAt: '2027-01-01' };
/**
 * `roleCodes` is unknown on purpose, so that a missing list can be passed in as well.
 */
const memberWith = (roleCodes: unknown, maskedName = '*小明') =>
  readCircle({ circle, members: [{ userId: 'u', maskedName, roleCodes }] }).members[0];

test.each([
  [undefined, ['TEACHER'], null],
  [[], ['TEACHER'], null],
  [['organization_admin', 'organization_teacher'], ['ADMIN', 'TEACHER'], 'organization_admin'],
  [['organization_driver'], ['TEACHER'], 'organization_driver'],
])('codes %j are the roles %j', (codes, roles, roleCode) => {
  expect(memberWith(codes)).toMatchObject({ roles, roleCode, nameTail: '明' });
});

test('a circle is read without what is missing, and not without the circle', () => {
  expect(readCircle({ circle })).toMatchObject({
    province: null,
    creatorId: '',
    creatorNameTail: '?',
    members: [],
    applications: [],
    myRole: 'none',
    myMembershipStatus: null,
    sources: { organizations: [] },
  });
  expect(memberWith([], '')).toMatchObject({ displayName: '', nameTail: '?' });
  expect(() => readCircle({})).toThrow();
});

// In the last row the role outweighs the status: whoever still has a role is a member, even with
// `LEFT`.
test.each([
  [null, 'none', { canJoin: true, isPending: false, joinLabel: '加入圈子' }],
  ['APPLIED', 'none', { canJoin: false, isPending: true }],
  ['REJECTED', 'none', { canJoin: true, joinLabel: '重新申请' }],
  ['LEFT', 'none', { canJoin: true, joinLabel: '重新加入' }],
  ['LEFT', 'OWNER', { canJoin: false, isMember: true }],
])('who is %s with the role %s', (status, role, state) => {
  expect(circleMembershipState(status, role)).toMatchObject(state);
});

test('who founded a circle is its owner, whatever her codes say', () => {
  const member = memberWith(['organization_teacher']);
  // The row's user id is `u`, so the same member is the owner for the creator `u` and a teacher
  // for `x`.
  expect(member && [shownRole(member, 'u'), shownRole(member, 'x')]).toEqual(['OWNER', 'TEACHER']);
});

test('who may not found a circle is led to the one of the same name and region', () => {
  const row = (id: string | null, name: string, city: string): CircleSearchResult => {
    return { id, name, province: '江苏省', city, district: null, memberCount: null, hasOrg: id !== null };
  };
  // `a` stands before `b`, so getting `b` shows that an exact match beats the order. Without `b`
  // the first row that has a circle is taken, and a school without one gives null.
  const rows = [row(null, '实验小学', '苏州市'), row('a', '北京实验小学', '苏州市'), row('b', '实验小学', '苏州市')];
  const wanted = { name: '实验小学', province: '江苏省', city: '苏州市', district: null };
  expect(joinTarget(rows, wanted)).toBe('b');
  expect(joinTarget(rows.slice(0, 2), wanted)).toBe('a');
  expect(joinTarget(rows.slice(0, 1), wanted)).toBeNull();
});

// Nothing is shown as less than 1 KB, and one byte below 1 MiB still rounds to 1024 KB.
test.each([
  [0, '1 KB'],
  [1_048_575, '1024 KB'],
  [1_048_576, '1.0 MB'],
])('%d bytes are %s', (bytes, text) => {
  expect(resourceSize(bytes)).toBe(text);
});
