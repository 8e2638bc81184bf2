/*
 * Fetches one entry of the offline cache from the API and checks or trims it into what is kept.
 * fetchOfflinePayload picks the path by kind, readForWorkspace sends the request for one
 * workspace, and shape applies the matching reader to a ready answer. A refusal stays apart from
 * other failures all the way up, so that a caller can lock data on the first and leave it alone on
 * the second.
 */
import { isRecord } from '#core/is-record.ts';
import { apiFetch, scopeContextHeaders } from '#core/request/transport.ts';
import type { DesktopScope, OfflineCacheKind } from './bridge.ts';

type PayloadResult = { kind: 'ready'; payload: unknown } | { kind: 'permission' } | { kind: 'failed' };

const FAILED = { kind: 'failed' } as const;

/** Reads `data` in the workspace named, whatever account is selected. */
export async function readForWorkspace(workspaceId: string, path: string): Promise<PayloadResult> {
  try {
    const response = await apiFetch(path, {
      credentials: 'include',
      cache: 'no-store',
      headers: {
        Accept: 'application/json',
        ...scopeContextHeaders({ accountId: workspaceId, roleContextId: null }),
      },
    });
    // Checked before the body is read, so a refusal without JSON still counts as one.
    if (response.status === 401 || response.status === 403) return { kind: 'permission' };
    const body: unknown = await response.json();
    return response.ok && isRecord(body) && body.ok === true ? { kind: 'ready', payload: body.data } : FAILED;
  } catch {
    return FAILED;
  }
}

/** The answer, when it is ready, turned into what is kept; nothing when it has another shape. */
function shape(result: PayloadResult, read: (data: unknown) => object | null): PayloadResult {
  if (result.kind !== 'ready') return result;
  const payload = read(result.payload);
  return payload ? { kind: 'ready', payload } : FAILED;
}

/**
 * The first string wins, even an empty one, so camelCase is tried before snake_case.
 */
const textOrNull = (...values: unknown[]) => values.find((value) => typeof value === 'string') ?? null;

function studentOf(row: unknown) {
  // The result is an array so that flatMap drops a row without a text id or a name and keeps the
  // rest of the list.
  if (!isRecord(row) || typeof row.id !== 'string') return [];
  const fullName = textOrNull(row.fullName, row.full_name);
  if (!fullName) return [];
  return [
    {
      id: row.id,
      fullName,
      studentNo: textOrNull(row.studentNo, row.student_no),
      gender: textOrNull(row.gender),
      academicGroup: textOrNull(row.academicGroup, row.academic_group),
      enrollmentStatus: textOrNull(row.enrollmentStatus, row.enrollment_status),
      status: textOrNull(row.status),
    },
  ];
}

const recordOrNothing = (data: unknown) => (isRecord(data) ? data : null);
const studentsOf = (data: unknown) => (Array.isArray(data) ? { students: data.flatMap(studentOf) } : null);

/** A fresh copy of one entry of the offline cache. */
export async function fetchOfflinePayload(kind: OfflineCacheKind, scope: DesktopScope): Promise<PayloadResult> {
  const { workspaceId, classId } = scope;
  if (kind === 'personal-timetable') {
    // A personal timetable belongs to no class; the other kinds need one.
    if (classId) return FAILED;
    return shape(await readForWorkspace(workspaceId, '/api/kelvo/v1/personal/timetable'), recordOrNothing);
  }
  if (!classId) return FAILED;
  const id = encodeURIComponent(classId);
  const readRoster = () => readForWorkspace(workspaceId, `/api/kelvo/v1/roster/classes/${id}/students?status=ACTIVE`);

  if (kind === 'class-timetable') {
    const lessons = await readForWorkspace(workspaceId, `/api/kelvo/v1/school-calendar/classes/${id}/timetable`);
    return shape(lessons, (data) => (Array.isArray(data) ? { lessons: data } : null));
  }
  if (kind === 'roster') return shape(await readRoster(), studentsOf);

  const plan = await readForWorkspace(workspaceId, `/api/kelvo/v1/roster/classes/${id}/seating-plan`);
  // Without a plan the roster isn't requested, and a refusal reaches the caller as it is.
  if (plan.kind !== 'ready') return plan;
  return shape(await readRoster(), (data) => {
    const roster = studentsOf(data);
    if (!roster || !isRecord(plan.payload)) return null;
    const studentLabels = roster.students.map((student) => ({
      id: student.id,
      fullName: student.fullName,
      studentNo: student.studentNo,
    }));
    // The plan is spread first, so its own classId or studentLabels can't replace the ones set
    // here.
    return { ...plan.payload, classId, studentLabels };
  });
}
