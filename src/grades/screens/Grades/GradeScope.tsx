/*
 * Draws the bar that sets what the page is about: filters for exam, class, student and score
 * status, a switch between two views of the analysis, and a line telling what is shown. It holds
 * no state; a choice goes to a setter of the grade centre, and the bar is drawn again from the
 * centre's new values. While the centre is locked, the filters and the count of students are left
 * out, but the switch and the status text stay.
 */
import { Field } from '#core/kit/Field.tsx';
import { InfoHint } from '#core/kit/InfoHint.tsx';
import { SearchBox } from '#core/kit/SearchBox.tsx';
import { Segmented } from '#core/kit/Segmented.tsx';
import { Select } from '#core/kit/Select.tsx';
import type { AnalysisViewMode } from '../../model/analysis-sections.ts';
import { scoreStatusLabel } from '../../model/score-status.ts';
import type { GradeCentre } from './use-grade-centre.ts';

/**
 * This one list feeds the switch and, through `HINTS`, the explanation beside it, so a further
 * mode is added here once.
 */
const VIEW_MODES: { value: AnalysisViewMode; label: string; description: string }[] = [
  { value: 'class', label: '班级模式', description: '以班级为单位看各科表现' },
  { value: 'teacher', label: '任课教师模式', description: '以学科为单位看各班表现' },
];
/**
 * The codes offered by the filter, in this order; the empty value for all states is added where
 * the options are drawn.
 */
const STATUS_FILTER = ['PRESENT', 'MISSING', 'ABSENT', 'EXEMPT'];

/** Which exam and which students the page is about. */
export function GradeScope({ centre }: { centre: GradeCentre }) {
  return (
    <>
      {centre.isLocked ? null : <Filters centre={centre} />}
      <div className="flex flex-col gap-1 md:ml-auto">
        <span className="flex h-5 items-center gap-1 text-small">
          分析视角
          <InfoHint intro="切换后保留当前考试与筛选，只改变统计的观察对象。" items={HINTS} align="end" />
        </span>
        <Segmented
          ariaLabel="成绩分析模式"
          options={VIEW_MODES}
          value={centre.viewMode}
          onChange={centre.setViewMode}
        />
      </div>
      <StatusLine centre={centre} />
    </>
  );
}

/**
 * May stand below `GradeScope` though it is a constant, as it is read only on rendering, when the
 * whole module has run.
 */
const HINTS = VIEW_MODES.map(({ label, description }) => ({ title: label, description }));

function Filters({ centre }: { centre: GradeCentre }) {
  const { classId, classes } = centre;
  // The chosen class can be missing from `classes`. It then gets an option of its own, because a
  // select cannot show a value that no option has, and the field may grow with its name. For a
  // listed class that option would be a duplicate.
  const isListed = !classId || classes.has(classId);
  return (
    <>
      <Field label="当前考试" className="max-w-84 grow basis-72 max-md:max-w-none max-md:basis-full">
        <Select value={centre.currentExam?.id ?? ''} onChange={(event) => centre.selectExam(event.target.value)}>
          <option value="">请选择考试</option>
          {centre.exams?.map(({ id, title, subjectName, occurredOn }) => (
            <option key={id} value={id}>
              {title} · {subjectName} · {occurredOn}
            </option>
          ))}
        </Select>
      </Field>
      <Field label="班级范围" className={`${isListed ? 'w-36' : 'min-w-36'} max-md:w-[calc(50%-6px)]`}>
        <Select value={classId} onChange={(event) => centre.selectClass(event.target.value)}>
          <option value="">全部授权班级</option>
          {isListed ? null : <option value={classId}>{centre.className}</option>}
          {[...classes].map(([id, name]) => (
            <option key={id} value={id}>
              {name}
            </option>
          ))}
        </Select>
      </Field>
      <Field label="姓名 / 学号" className="w-40 max-md:w-[calc(50%-6px)]">
        <SearchBox
          value={centre.search}
          onChange={centre.setSearch}
          placeholder="查找学生"
          aria-label="姓名或学号"
          className="w-full"
        />
      </Field>
      <Field label="成绩状态" className="w-32 max-md:w-auto max-md:flex-1">
        <Select
          aria-label="成绩状态筛选"
          value={centre.status}
          onChange={(event) => centre.setStatus(event.target.value)}
        >
          <option value="">全部状态</option>
          {STATUS_FILTER.map((status) => (
            <option key={status} value={status}>
              {scoreStatusLabel(status)}
            </option>
          ))}
        </Select>
      </Field>
    </>
  );
}

function StatusLine({ centre }: { centre: GradeCentre }) {
  const { currentExam, error, isLocked, isForbidden, exams, scores } = centre;
  // The first case that holds wins. An error goes before the exam, so a failed reading is told
  // even while an exam is chosen. If no case holds, `exams` has not arrived and the text stays at
  // reading; an empty list is an answer and gets its own words.
  let text = '正在读取成绩服务…';
  if (error) text = '数据读取需要处理';
  else if (currentExam) text = `当前考试：${currentExam.title}`;
  else if (isLocked) text = '成绩中心已锁定，请先扫码授权。';
  else if (isForbidden) text = '当前账号没有查看成绩的权限。';
  else if (exams) text = exams.length > 0 ? '请选择考试查看成绩。' : '当前组织还没有创建考试。';
  // Brings its own leading separator, so the sentence below also reads well without an exam.
  const ofExam = currentExam ? ` · ${currentExam.subjectName} · 满分 ${currentExam.fullScore}` : '';
  // Until there are scores the count is a dash, since 0 would say that nobody matches the filters.
  return (
    <div className="-mx-5 -mb-4 flex grow basis-full flex-wrap items-center justify-between gap-x-4 border-line border-t px-5 py-2 text-note max-md:-mx-4 max-md:-mb-2 max-md:px-4">
      <p role="status" className="flex items-center gap-2 text-ink text-small">
        <span className={error ? 'size-2 rounded-full bg-warn' : 'size-2 rounded-full bg-primary'} />
        {text}
      </p>
      {isLocked ? null : (
        <p role="status" className="text-ink-3">
          {centre.classLabel} · 当前可见 {scores?.length ?? '—'} 人{ofExam}；分析、明细与导出共用此范围。
        </p>
      )}
    </div>
  );
}
