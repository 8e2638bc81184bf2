/*
 * Supplies the sample class of the guest preview. The students list, built once at load, is the
 * common source: functions map over it or look one student up through findStudent, and an unknown
 * id is answered with null. Each exported function runs requireDemoFixtures first, directly or
 * through findStudent, and so throws outside the preview. Some figures are repeated by hand in
 * several places, such as growth values, leave dates and exam scores, and have to be changed
 * together.
 */
import type { ClassSpaceContext } from '#roster/contract/class-context.ts';
import type { RosterStudent, StudentRecord } from '#roster/contract.ts';
import { DEMO_CLASS_ID, demoClasses } from './demo-class.ts';
import { isGuestPreview } from './guest-preview.ts';

/**
 * The class that a guest sees: fixed sample records, made fresh at each call. Clients ask `isGuestPreview` first and
 * import this file on demand, so that nobody who has signed in ever loads it.
 */
function requireDemoFixtures(): void {
  if (!isGuestPreview()) {
    throw new Error('Local demo fixtures are unavailable outside an explicit demo or guest preview.');
  }
}

const DEMO_ORGANIZATION = { id: 'demo-school', name: '演示学校', timeZone: 'Asia/Shanghai' };
/**
 * Read from demoClasses, so that the class has the same name in its list, the student record and
 * the honours.
 */
const DEMO_CLASS_NAME = demoClasses()[0]?.name ?? '';

/**
 * The place in this list makes the student: index 0 becomes number 01, and the length sets the
 * class size, 12 as studentCount in demoClasses says. Reordering it also changes who shares a
 * room, since rooms goes by number; now 01, 03 and 06 are male and 07 and 09 female.
 */
const genders = [
  'MALE',
  'FEMALE',
  'MALE',
  'MALE',
  'MALE',
  'MALE',
  'FEMALE',
  'MALE',
  'FEMALE',
  'FEMALE',
  'MALE',
  'FEMALE',
];

/** Who boards, by number. */
const rooms: Record<string, string> = {
  '01': '3号楼 412',
  '03': '3号楼 412',
  '06': '3号楼 412',
  '07': '5号楼 208',
  '09': '5号楼 208',
};

/**
 * Index 0 gives number 01, id demo-student-001 and studentNo DEMO-001. FULL_RECORD_ID and the
 * numbers in demoAttendanceExceptions rely on this form.
 */
const students = genders.map((gender, index) => {
  const number = String(index + 1).padStart(2, '0');
  // Null for a student without a room, and the && below then makes residencyType null as well.
  const dormitory = rooms[number] ?? null;
  return {
    id: `demo-student-0${number}`,
    studentNo: `DEMO-0${number}`,
    fullName: `演示学生${number}`,
    gender,
    dormitory,
    residencyType: dormitory && 'BOARDING',
  };
});

const FULL_RECORD_ID = 'demo-student-001';

function findStudent(studentId: string) {
  requireDemoFixtures();
  return students.find((student) => student.id === studentId);
}

// Class and students

export function demoClassStudents(status = 'ACTIVE'): RosterStudent[] {
  requireDemoFixtures();
  if (status === 'ARCHIVED') return [];
  // The spread makes a new object per student at each call. fullDetails is declared further down,
  // which works because it is read only when the function runs, after the file has loaded.
  return students.map((student) => ({
    ...student,
    academicGroup: null,
    enrollmentStatus: null,
    status: 'ACTIVE',
    provisional: false,
    version: 1,
    classPositions: student.id === FULL_RECORD_ID ? fullDetails.classPositions : [],
    membershipVersion: 1,
  }));
}

/** Only viewing is allowed, so pages hide their editing controls. */
export function demoClassSpaceContext(classId: string): ClassSpaceContext | null {
  requireDemoFixtures();
  if (classId !== DEMO_CLASS_ID) return null;
  return {
    contractVersion: '1.0.0',
    workspace: { kind: 'ORGANIZATION', ...DEMO_ORGANIZATION },
    space: {
      id: DEMO_CLASS_ID,
      type: 'CLASS',
      name: DEMO_CLASS_NAME,
      owner: { kind: 'ORGANIZATION', id: DEMO_ORGANIZATION.id },
      status: 'ACTIVE',
      supportedCapabilities: ['MEMBERS', 'ATTENDANCE'],
      authorization: {
        spaceId: DEMO_CLASS_ID,
        allowedActions: ['SPACE_VIEW', 'MEMBER_VIEW', 'ATTENDANCE_VIEW'],
        policyVersion: 'local-demo-readonly-v1',
      },
    },
  };
}

/**
 * Has the same keys as fullDetails, so that demoStudentRecord can spread either one and a field is
 * present even when it holds nothing.
 */
const emptyDetails = {
  enrollmentStatus: null,
  birthDate: null,
  nationalStudentId: null,
  guardianName: null,
  guardianRelation: null,
  guardianPhone: null,
  extendedInfo: {},
  classPositions: [],
  clubTags: [],
  clubMembershipTags: [],
};

const fullDetails = {
  enrollmentStatus: 'ATTENDING',
  birthDate: '2010-09-12',
  nationalStudentId: 'G110101201009120010',
  guardianName: '演示家长',
  guardianRelation: '母亲',
  guardianPhone: '138****0001',
  extendedInfo: {
    ethnicity: '汉族',
    nativePlace: '浙江杭州',
    politicalStatus: '共青团员',
    homeAddress: '演示市青山区学苑路 1 号',
    enrollmentYear: '2026',
    boarding: '住校',
  },
  classPositions: ['数学科代表', '英语科代表'],
  clubTags: ['机器人社'],
  clubMembershipTags: ['机器人社'],
};

/**
 * Merges the basic student, then the details, then the fields written out here; a later part wins
 * over an earlier one. The membership id takes the last three characters of studentNo, so DEMO-001
 * gives demo-membership-001.
 */
export function demoStudentRecord(studentId: string): StudentRecord | null {
  const student = findStudent(studentId);
  if (!student) return null;
  const isFull = student.id === FULL_RECORD_ID;
  return {
    ...student,
    ...(isFull ? fullDetails : emptyDetails),
    preferredName: null,
    enrollmentType: 'NORMAL',
    status: 'ACTIVE',
    version: 1,
    provisional: false,
    class: {
      id: DEMO_CLASS_ID,
      name: DEMO_CLASS_NAME,
      membershipId: `demo-membership-${student.studentNo.slice(-3)}`,
      membershipVersion: 1,
    },
    identifiers: [{ type: '学籍号', issuer: DEMO_ORGANIZATION.name, lastFour: student.studentNo.slice(-4) }],
    gradeSummary: { examCount: isFull ? 3 : 1, latestExamOn: '2026-07-20' },
  };
}

export function demoProfileSummary(studentId: string) {
  if (!findStudent(studentId)) return null;
  return {
    locked: true as const,
    completeness: { completed: 2, total: 3 },
    updatedAt: '2026-07-24T09:20:00.000Z',
    canUnlock: false,
    canEdit: false,
  };
}

/**
 * One pending invite per student. The student id is part of the invite id, so two students never
 * share one, and the accepted and revoked fields are null to fit the PENDING status.
 */
export function demoGuardianInvites(studentId: string) {
  if (!findStudent(studentId)) return null;
  return [
    {
      id: `demo-guardian-invite-${studentId}`,
      organizationId: DEMO_ORGANIZATION.id,
      studentId,
      relation: '家长',
      visibleScopes: ['attendance', 'grades', 'growth'],
      invitedByUserId: 1001,
      status: 'PENDING' as const,
      expiresAt: '2026-08-03T23:59:59.000Z',
      acceptedAt: null,
      acceptedByUserId: null,
      acceptedLinkId: null,
      revokedAt: null,
      revokedByUserId: null,
      version: 1,
      createdAt: '2026-07-27T08:30:00.000Z',
      updatedAt: '2026-07-27T08:30:00.000Z',
    },
  ];
}

/**
 * The status is part of the id, so the two plans of one student stay distinct:
 * demo-leave-demo-student-001-active and demo-leave-demo-student-001-canceled. The cancelled one
 * is left out unless asked for.
 */
export function demoLeavePlans(studentId: string, includeCancelled = false) {
  if (!findStudent(studentId)) return null;
  const plan = (status: 'ACTIVE' | 'CANCELED', startDate: string, endDate: string, reason: string, at: string) => ({
    id: `demo-leave-${studentId}-${status.toLowerCase()}`,
    studentId,
    startDate,
    endDate,
    reason,
    status,
    setByUserId: 1001,
    createdAt: at,
    updatedAt: at,
  });
  // The dates are those of the leave plan in demoStudentProfile360; change both together.
  const active = plan(
    'ACTIVE',
    '2026-07-30',
    '2026-07-31',
    '参加市级科技竞赛，已由家长确认。',
    '2026-07-28T02:00:00.000Z',
  );
  const cancelled = plan('CANCELED', '2026-07-18', '2026-07-18', '门诊复查（已取消）。', '2026-07-17T02:00:00.000Z');
  return includeCancelled ? [active, cancelled] : [active];
}

// The profile of one student from all sides

const ready = <Data>(data: Data) => ({ state: 'READY' as const, data });

/**
 * Scores against the target of 100 that demoStudentProfile360 adds, so rawValue can serve as
 * normalizedScore unchanged.
 */
const growthDimensions = [
  { dimensionKey: 'MORAL', label: '德', rawValue: 82 },
  { dimensionKey: 'INTELLECTUAL', label: '智', rawValue: 88 },
  { dimensionKey: 'PHYSICAL', label: '体', rawValue: 74 },
  { dimensionKey: 'AESTHETIC', label: '美', rawValue: 69 },
  { dimensionKey: 'LABOR', label: '劳', rawValue: 77 },
] as const;

/**
 * The moral and intellectual parts of a month add up to its growthValueDelta, as 10 + 8 = 18 in
 * March. Over the six months the growth values sum to 102 and the beans to 26, the balances that
 * demoStudentProfile360 shows, so a changed month needs changed balances. The 12 and 3 of July are
 * the one recent transaction, all of it moral.
 */
const growthTrend = [
  { month: '2026-02', growthValueDelta: 12, beanDelta: 3, moral: 6, intellectual: 6 },
  { month: '2026-03', growthValueDelta: 18, beanDelta: 4, moral: 10, intellectual: 8 },
  { month: '2026-04', growthValueDelta: 15, beanDelta: 4, moral: 7, intellectual: 8 },
  { month: '2026-05', growthValueDelta: 21, beanDelta: 6, moral: 9, intellectual: 12 },
  { month: '2026-06', growthValueDelta: 24, beanDelta: 6, moral: 13, intellectual: 11 },
  { month: '2026-07', growthValueDelta: 12, beanDelta: 3, moral: 12, intellectual: 0 },
];

/**
 * Students share the same profile apart from ids and links. The totals are written by hand and
 * must match the number of their items. The timeline retells entries of other sections, so its
 * source ids and figures, such as +12 and +3 or 92 of 100, have to follow the evaluation, the
 * observation and the exam given here.
 */
export function demoStudentProfile360(studentId: string) {
  if (!findStudent(studentId)) return null;
  const exam = {
    examId: 'demo-exam-001',
    examTitle: '期末考试',
    occurredOn: '2026-07-20',
    scoreStatus: '正常',
    fullScore: 100,
  };
  return {
    studentId,
    classGroupId: DEMO_CLASS_ID,
    allowedActions: [
      'PROFILE_360_VIEW',
      'PROFILE_360_VIEW_OBSERVATIONS',
      'PROFILE_360_VIEW_TERM_COMMENT',
      'PROFILE_360_VIEW_GUARDIAN_BINDING',
    ],
    attendance: ready({
      windowDays: 30,
      counts: { PRESENT: 25, LATE: 2, LEAVE: 1, ABSENT: 1 },
      leavePlans: [
        { id: `demo-leave-${studentId}`, startDate: '2026-07-30', endDate: '2026-07-31', status: 'APPROVED' },
      ],
    }),
    grades: ready({
      recent: [
        { ...exam, subjectName: '数学', rawScore: 92 },
        { ...exam, subjectName: '语文', rawScore: 86 },
      ],
    }),
    growth: ready({
      growthValueBalance: 102,
      beanBalance: 26,
      recentTransactions: [
        {
          evaluationId: 'demo-evaluation-001',
          occurredAt: '2026-07-24T06:30:00.000Z',
          growthValueDelta: 12,
          beanDelta: 3,
          ruleName: '乐于助人',
          dimensionKey: 'MORAL' as const,
          dimensionLabel: '德',
          evaluatorName: '演示教师',
          reversed: false,
          reason: '主动帮助同学整理器材',
        },
      ],
      dimensions: growthDimensions.map((dimension) => ({
        ...dimension,
        targetValue: 100,
        targetVersion: null,
        normalizedScore: dimension.rawValue,
        targetSource: 'DEFAULT' as const,
      })),
      monthlyTrend: growthTrend.map(({ moral, intellectual, ...month }) => ({
        ...month,
        dimensions: [
          { dimensionKey: 'MORAL' as const, value: moral },
          { dimensionKey: 'INTELLECTUAL' as const, value: intellectual },
        ],
      })),
    }),
    observations: ready({
      total: 2,
      items: [
        {
          id: 'demo-observation-002',
          dimensionKey: 'collaboration',
          label: '小组合作',
          value: '能主动分工并照顾组员进度',
          sensitivity: 'ORGANIZATION',
          observedAt: '2026-07-22T03:10:00.000Z',
        },
        {
          id: 'demo-observation-001',
          dimensionKey: 'focus',
          label: '课堂专注',
          value: '专注时间较上月明显延长',
          sensitivity: 'ORGANIZATION',
          observedAt: '2026-07-15T02:40:00.000Z',
        },
      ],
    }),
    termComment: ready({
      academicYear: '2026-2027',
      termName: '第一学期',
      status: 'DRAFT',
      updatedAt: '2026-07-23T08:00:00.000Z',
    }),
    guardianBinding: ready({ activeCount: 1 }),
    attention: ready({
      total: 1,
      items: [
        {
          id: 'demo-attention-001',
          kind: 'ATTENDANCE_EXCEPTION',
          source: 'ATTENDANCE',
          title: '近 30 天存在考勤异常',
          reason: '演示数据包含迟到、请假和缺勤记录。',
          occurredAt: '2026-07-21T00:12:00.000Z',
          sourceId: 'demo-attendance-001',
          deepLink: `/class/attendance?classId=${DEMO_CLASS_ID}&demo=1`,
        },
      ],
    }),
    timeline: ready({
      total: 3,
      items: [
        {
          id: 'demo-timeline-003',
          source: 'growth',
          sourceId: 'demo-evaluation-001',
          title: '乐于助人',
          summary: '成长值 +12，星粒 +3。',
          occurredAt: '2026-07-24T06:30:00.000Z',
          deepLink: `/growth/behavior?studentId=${studentId}&demo=1`,
        },
        {
          id: 'demo-timeline-002',
          source: 'observations',
          sourceId: 'demo-observation-002',
          title: '小组合作',
          summary: '能主动分工并照顾组员进度。',
          occurredAt: '2026-07-22T03:10:00.000Z',
          deepLink: `/class/roster/${studentId}?demo=1`,
        },
        {
          id: 'demo-timeline-001',
          source: 'grades',
          sourceId: exam.examId,
          title: '期末考试 · 数学',
          summary: '记录成绩 92 / 100。',
          occurredAt: '2026-07-20T08:00:00.000Z',
          deepLink: `/data/grades?studentId=${studentId}&demo=1`,
        },
      ],
    }),
    keywords: ready({
      maxItems: 8,
      items: [
        {
          id: 'demo-keyword-001',
          keyword: '乐于助人',
          version: 1,
          createdAt: '2026-07-24T06:40:00.000Z',
          updatedAt: '2026-07-24T06:40:00.000Z',
        },
      ],
    }),
    honors: ready({
      total: 1,
      items: [
        {
          id: 'demo-honor-001',
          title: '学习之星',
          level: 'CLASS',
          awardedOn: '2026-07-18',
          issuer: DEMO_CLASS_NAME,
          description: null,
          version: 1,
          createdAt: '2026-07-18T08:00:00.000Z',
          updatedAt: '2026-07-18T08:00:00.000Z',
        },
      ],
    }),
  };
}

// Attendance

type DemoAttendanceStatus = 'PRESENT' | 'LATE' | 'LEAVE' | 'ABSENT';

/**
 * The Record type demands a note for each status, so a new status doesn't compile without one. The
 * roster and the exceptions both read it, which keeps their wording equal.
 */
const attendanceNotes: Record<DemoAttendanceStatus, string> = {
  PRESENT: '',
  LATE: '校门签到 08:12',
  LEAVE: '家长已提交请假',
  ABSENT: '待班主任核实',
};

// By the student's place in the list; the others are present.
const attendanceExceptions: Partial<Record<number, DemoAttendanceStatus>> = {
  2: 'LATE',
  4: 'LEAVE',
  6: 'ABSENT',
  8: 'LATE',
};

/**
 * Marks students by their place in the list: place 2 is DEMO-003 and late, place 4 is DEMO-005 and
 * on leave. The class id isn't checked; it only goes into the record id, with the date and the
 * place counted from 1.
 */
export function demoAttendanceRoster(classId: string, date: string) {
  requireDemoFixtures();
  const clubTags: Partial<Record<number, string[]>> = { 0: ['机器人社'], 2: ['合唱团', '篮球社'] };
  return students.map((student, index) => {
    const status = attendanceExceptions[index] ?? 'PRESENT';
    return {
      studentId: student.id,
      studentNo: student.studentNo,
      fullName: student.fullName,
      gender: student.gender,
      recordId: `demo-attendance-${classId}-${date}-${index + 1}`,
      status,
      enrollmentStatus: null,
      clubTags: clubTags[index] ?? [],
      hasLeft: false,
      version: 1,
      note: attendanceNotes[status],
    };
  });
}

/**
 * The date matters only by being there: an empty one gives no sessions, another one the same four.
 */
export function demoAttendanceSessions(date: string): string[] {
  requireDemoFixtures();
  return date ? ['morning', 'afternoon', 'evening', '晚自习'] : [];
}

/**
 * The numbers agree with places 2, 4 and 6 of attendanceExceptions, since place 2 is student 003.
 * slice(1) turns 003 into 03, the form used in the students' names.
 */
export function demoAttendanceExceptions(date: string) {
  requireDemoFixtures();
  const exceptions = [
    { number: '003', status: 'LATE' },
    { number: '005', status: 'LEAVE' },
    { number: '007', status: 'ABSENT' },
  ] as const;
  return exceptions.map(({ number, status }) => ({
    studentId: `demo-student-${number}`,
    fullName: `演示学生${number.slice(1)}`,
    status,
    note: attendanceNotes[status],
    sessionKey: 'morning',
    recordId: `demo-exception-${date}-${number}`,
    version: 1,
  }));
}

const DAY_MS = 86_400_000;

/** One row a day from start to end, both included. */
export function demoAttendanceHealth(startDate: string, endDate: string) {
  requireDemoFixtures();
  // Both dates are read as midnight UTC, so their difference is whole days with no shift for
  // daylight saving.
  const start = Date.parse(`${startDate}T00:00:00Z`);
  // The end day counts too: 1 July and 3 July are 2 days apart and give 3 rows. An end before the
  // start gives 0.
  const dayCount = Math.max(0, (Date.parse(`${endDate}T00:00:00Z`) - start) / DAY_MS + 1);
  // A date that can't be parsed makes dayCount NaN, which becomes 0 rows here.
  return Array.from({ length: dayCount || 0 }, (_, day) => {
    // The pattern follows the row and not the date, so one date can have other counts in another
    // range. Rows 0, 9 and 18 have 2 late, rows 4, 8 and 12 have 1; row 36 fits both rules and
    // gets 2.
    const lateCount = day % 9 === 0 ? 2 : day % 4 === 0 ? 1 : 0;
    const leaveCount = day % 13 === 0 ? 1 : 0;
    const absentCount = day % 17 === 0 ? 1 : 0;
    // A leave weighs as much as 2 lates and an absence as 5. Row 0 has 2 late, 1 on leave and 1
    // absent: (2 + 2 + 5) / 12 = 0.75, a score of 25. Row 4 has 1 late: 1 / 12 gives 92.
    const healthIndex = (lateCount + 2 * leaveCount + 5 * absentCount) / students.length;
    return {
      date: new Date(start + day * DAY_MS).toISOString().slice(0, 10),
      expectedCount: students.length,
      lateCount,
      leaveCount,
      absentCount,
      healthIndex,
      healthScore: Math.round(100 - Math.min(100, healthIndex * 100)),
    };
  });
}
