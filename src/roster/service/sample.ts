import { and, asc, eq } from 'drizzle-orm';
import type { SamplePeople } from '#core/service/sample.ts';
import { subjects } from '#core/service/tables.ts';
import { padTwoDigits } from '#core/time/school-dates.ts';
import type { Db } from '#service/database/db.ts';
import { defaultClassPositions } from '../model/class-positions.ts';
import { createClass } from './classes.ts';
import { isInClass } from './in-class.ts';
import { changePrivateDetail } from './profile-access.ts';
import { classes, classMemberships, classStaff, students } from './tables.ts';

// The more common a surname, the further in front it stands.
const SURNAMES = (
  '王 李 张 刘 陈 杨 黄 赵 吴 周 徐 孙 马 朱 胡 郭 何 林 高 罗 郑 梁 谢 宋 唐 许 邓 冯 韩 曹 曾 彭 萧 蔡 潘 田 董 ' +
  '袁 于 余 叶 蒋 杜 苏 魏 程 吕 丁 沈 任 姚 卢 傅 钟 姜 崔 谭 廖 范 汪 陆 金 石 戴 贾 韦 夏 邱 方 侯 邹 熊 孟 秦 ' +
  '白 江 阎 薛 尹 段 雷 黎 史 龙 陶 贺 顾 毛 郝 龚 邵 万 钱 严 覃 武 戚 莫 孔 向 汤 欧阳 上官 司徒 诸葛'
).split(' ');
const GIVEN_NAMES = {
  MALE: (
    '思远 子墨 浩然 梓轩 沐阳 一鸣 俊熙 宇航 博文 天佑 嘉树 泽楷 明哲 景行 承宇 睿 逸 昊 云帆 志远 书恒 奕辰 家豪 ' +
    '铭泽 晨曦 星野 知行 瑞霖 彦廷 少康 卓然 宸 立诚 佳明 亦凡 越 希文 启航 国安 鹏 建宇 子昂 文博 凯 润泽 修远 怀瑾'
  ).split(' '),
  FEMALE: (
    '雨桐 一诺 欣怡 佳宁 若曦 静 梦琪 诗涵 雅琴 可馨 语嫣 思琪 子衿 清欢 晓彤 书瑶 婉清 芷若 昕玥 念慈 依依 慧敏 ' +
    '嘉怡 梓涵 南乔 采薇 宁 映雪 沁 婧 知夏 舒窈 悦 小满 安然 令仪 心妍 雪 乐瑶 思齐 晴 筱雨 美琳 雯 语桐 乐之 初见'
  ).split(' '),
};
const CLUBS = ['合唱团', '篮球社', '机器人社', '书法社', '舞蹈队', '数学建模'];

/** The same numbers in the same order on every machine, so that two samples can be compared. */
export function drawer(seed: number) {
  let state = seed;
  const next = () => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return state / 2 ** 32;
  };
  return {
    chance: (share: number) => next() < share,
    below: (limit: number) => Math.floor(next() * limit),
    pick: <Value>(values: readonly Value[]) => values[Math.floor(next() * values.length)] as Value,
    /** One of the values; the first ones are likelier. */
    pickCommon: <Value>(values: readonly Value[]) => values[Math.floor(next() ** 2 * values.length)] as Value,
  };
}

const FORM_ANSWERS = {
  ethnicity: '汉族',
  nativePlace: '浙江杭州',
  politicalStatus: '群众',
  homeAddress: '杭州市西湖区文三路',
  admissionType: '就近入学',
  familyStatus: '与父母同住',
};

type Drawer = ReturnType<typeof drawer>;

interface PlannedClass {
  name: string;
  enrolledIn: number;
  classNumber: number;
  size: number;
}

function sampleStudent(
  accountId: string,
  { name, enrolledIn, classNumber }: PlannedClass,
  index: number,
  draw: Drawer,
) {
  const gender = draw.chance(0.52) ? ('MALE' as const) : ('FEMALE' as const);
  const surname = draw.pickCommon(SURNAMES);
  const isBoarding = draw.chance(0.4);
  const isKnown = draw.chance(0.93); // some forms never come back
  const hasFather = draw.chance(0.45);
  return {
    accountId,
    studentNo: `${enrolledIn}${padTwoDigits(classNumber)}${padTwoDigits(index + 1)}`,
    fullName: surname + draw.pick(GIVEN_NAMES[gender]),
    gender,
    birthDate: isKnown
      ? `${enrolledIn - 12}-${padTwoDigits(1 + draw.below(12))}-${padTwoDigits(1 + draw.below(28))}`
      : null,
    nationalStudentId: isKnown ? `G3301062${String(draw.below(1e10)).padStart(11, '0')}` : null,
    guardianName: isKnown
      ? (hasFather ? surname : draw.pickCommon(SURNAMES)) + draw.pick(GIVEN_NAMES[hasFather ? 'MALE' : 'FEMALE'])
      : null,
    guardianRelation: isKnown ? (hasFather ? '父亲' : '母亲') : null,
    guardianPhone: isKnown ? `1380000${String(draw.below(10_000)).padStart(4, '0')}` : null,
    residencyType: isBoarding ? ('BOARDING' as const) : draw.chance(0.1) ? ('HALF_DAY' as const) : ('DAY' as const),
    enrollmentStatus: draw.chance(0.97) ? ('ATTENDING' as const) : draw.pick(['LONG_LEAVE', 'SUSPENDED'] as const),
    enrollmentType: draw.chance(0.95) ? ('NORMAL' as const) : ('TRANSFERRED' as const),
    academicGroup: draw.pick(['A', 'B', 'C']),
    clubTags: draw.chance(0.3) ? [draw.pick(CLUBS)] : [],
    extendedInfo: isKnown
      ? { ...FORM_ANSWERS, educationStage: name.startsWith('高') ? '高中' : '初中', enrollmentYear: String(enrolledIn) }
      : {},
  };
}

const BEDS_IN_A_ROOM = 4;

/** A corner of a floor for each class, with houses for boys and girls and for those who only rest at midday. */
function withRooms(students: ReturnType<typeof sampleStudent>[], { enrolledIn, classNumber }: PlannedClass) {
  const occupants = new Map<number, number>();
  return students.map((student) => {
    const isNew = student.enrollmentType === 'TRANSFERRED'; // and waits for a bed
    if (student.residencyType === 'DAY' || isNew) return { ...student, dormitory: null };
    const house = (student.residencyType === 'BOARDING' ? 3 : 1) + (student.gender === 'MALE' ? 0 : 1);
    const before = occupants.get(house) ?? 0;
    occupants.set(house, before + 1);
    const room = (classNumber - 1) * 4 + 1 + Math.floor(before / BEDS_IN_A_ROOM);
    return { ...student, dormitory: `${house}号楼 ${2028 - enrolledIn}${padTwoDigits(room)}` };
  });
}

/** Of each class. */
const WITH_DETAILS = 12;
const POSITIONS = [...defaultClassPositions, '语文科代表', '数学科代表', '英语科代表', '物理科代表'];

async function fillClass(db: Db, accountId: string, userId: number, sample: PlannedClass): Promise<string> {
  const draw = drawer(sample.enrolledIn * 100 + sample.classNumber);
  const code = `${sample.enrolledIn}-${sample.name}`;
  const { id: classId } = await createClass(db, { accountId, userId }, { name: sample.name, code, groupType: 'CLASS' });
  const rows = withRooms(
    Array.from({ length: sample.size }, (_, index) => sampleStudent(accountId, sample, index, draw)),
    sample,
  );
  const made = await db.insert(students).values(rows).returning({ id: students.id });
  await db.insert(classMemberships).values(
    made.map(({ id: studentId }, index) => ({
      classId,
      classType: 'CLASS' as const,
      studentId,
      // Every third student holds an office, as long as there are some.
      classPositions: index % 3 === 0 ? POSITIONS.slice(index / 3, index / 3 + 1) : [],
    })),
  );
  await fillDetails(
    db,
    { accountId, userId },
    made.slice(0, WITH_DETAILS).map(({ id }) => id),
  );
  return classId;
}

/** What only a confirmation on the phone shows. No page has a form for it. */
async function fillDetails(db: Db, { accountId, userId }: { accountId: string; userId: number }, studentIds: string[]) {
  const draw = drawer(studentIds.length);
  for (const [place, studentId] of studentIds.entries()) {
    const [heightCm, weightKg] = [148 + draw.below(30), 38 + draw.below(25)];
    const health = {
      ...{ heightCm, weightKg, vision: draw.pick(['5.0', '4.8', '4.6（佩戴眼镜）']), medicationManagement: '否' },
      allergies: draw.chance(0.2) ? draw.pick(['花生', '青霉素', '尘螨']) : '无',
    };
    const idCardNumber = `330106${2012 + (place % 2)}${padTwoDigits(1 + draw.below(12))}${padTwoDigits(1 + draw.below(28))}000X`;
    await changePrivateDetail(db, { account: { id: accountId }, user: { id: userId } }, studentId, {
      idCardNumber,
      health,
    });
  }
}

/** Five classes of the school and one of a teacher's own. */
export async function sampleClasses(db: Db, { school, lin, zhou }: SamplePeople) {
  const own = { name: '初二3班', enrolledIn: 2025, classNumber: 3, size: 45 };
  await fillClass(db, lin.accountId, lin.userId, own);
  const schoolClasses = [
    { name: '初一1班', enrolledIn: 2026, classNumber: 1, size: 52, teacher: lin },
    { name: '初一2班', enrolledIn: 2026, classNumber: 2, size: 55, teacher: zhou },
    { name: '初二5班', enrolledIn: 2025, classNumber: 5, size: 49, teacher: zhou },
    { name: '初三1班', enrolledIn: 2024, classNumber: 1, size: 46, teacher: zhou },
    { name: '高一1班', enrolledIn: 2026, classNumber: 11, size: 50, teacher: lin },
  ];
  const classIds: string[] = [];
  for (const { teacher, ...sample } of schoolClasses) {
    classIds.push(await fillClass(db, school.accountId, teacher.userId, sample));
  }
  const [first] = classIds;
  const [mathematics] = await db
    .select({ id: subjects.id })
    .from(subjects)
    .where(and(eq(subjects.accountId, school.accountId), eq(subjects.name, '数学')));
  const teaching = { userId: zhou.userId, role: 'MEMBER', duty: 'SUBJECT', subjectId: mathematics?.id } as const;
  if (first) await db.insert(classStaff).values({ ...teaching, classId: first });
  return classIds;
}

/** A class with the teacher who leads it, and its students by number. */
export interface SampleClass {
  accountId: string;
  classId: string;
  className: string;
  teacherId: number;
  studentIds: string[];
}

/** All classes of the sample, for the areas that fill each of them. */
export async function readSampleClasses(db: Db): Promise<SampleClass[]> {
  const led = await db
    .select({
      accountId: classes.accountId,
      classId: classes.id,
      className: classes.name,
      teacherId: classStaff.userId,
    })
    .from(classes)
    .innerJoin(classStaff, and(eq(classStaff.classId, classes.id), eq(classStaff.role, 'OWNER')))
    .orderBy(asc(classes.code));
  const found: SampleClass[] = [];
  for (const one of led) {
    const members = await db
      .select({ id: students.id })
      .from(classMemberships)
      .innerJoin(students, eq(students.id, classMemberships.studentId))
      .where(isInClass(one.classId))
      .orderBy(asc(students.studentNo));
    found.push({ ...one, studentIds: members.map(({ id }) => id) });
  }
  return found;
}
