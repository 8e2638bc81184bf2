/*
 * Reads a student's profile for the typed term and shows it beside the comment editor, as a few
 * facts and as lines that can be quoted. The outer component decides whether there is a term to
 * read for and how a failure is told; the inner one draws what came. The draft is changed only by
 * the insert button, which merges the lines into the present body and hands the result to the
 * parent.
 */
import { Link } from 'react-router';
import { demoQuerySuffix } from '#core/guest/guest-preview.ts';
import { Button, buttonLook } from '#core/kit/Button.tsx';
import { TextSkeleton } from '#core/kit/Skeleton.tsx';
import { useLoad } from '#core/request/load.tsx';
import { classifyGrowthError, describeGrowthError } from '#growth/model/growth-errors.ts';
import { getStudentProfile360 } from '../../client/student-profile.ts';
import type { StudentProfile360, TermSelection } from '../../contract.ts';
import { buildCommentMaterialLines, readyData, withMaterial } from '../../model/comment-material.ts';
import { normalizeTermSelection } from '../../model/term-comments-page.ts';

/** What was read, by student and term. */
export const COMMENT_MATERIAL = 'term-comment-material';

interface CommentMaterialProps {
  studentId: string;
  /**
   * Changes two things: a refused read is explained instead of reported as an error, and the
   * comment status is left out.
   */
  hasLeft: boolean;
  typedTerm: TermSelection;
  /** What is being written, while it may be changed. */
  body: string | null;
  /**
   * Receives the whole new body, not just the added lines.
   */
  onInsert: (body: string) => void;
}

/** What the other areas know of the student, to be read beside the comment and quoted in it. */
export function CommentMaterial({ studentId, hasLeft, typedTerm, body, onInsert }: CommentMaterialProps) {
  const term = normalizeTermSelection(typedTerm);
  // The cast holds because the last argument keeps the read from starting without a term. The key
  // must begin with COMMENT_MATERIAL, by which the material is invalidated after a comment is
  // written.
  const load = useLoad(
    [COMMENT_MATERIAL, studentId, term],
    (signal) => getStudentProfile360(studentId, term as TermSelection, signal),
    term !== null,
  );
  // Data left from an earlier read is hidden once a read has failed, so old facts never stand
  // beside an error message.
  return (
    <aside
      aria-label="素材参考"
      className="flex flex-col gap-3 self-stretch border-line px-5 py-4 max-xl:border-t max-md:px-4 xl:border-l"
    >
      <h2 className="font-semibold text-ink text-lead">素材参考</h2>
      {!term && <p className="text-small">请先填写有效的学年与学期，再读取评语素材。</p>}
      {load.isError &&
        (hasLeft && classifyGrowthError(load.error) === 'permission' ? (
          <p className="text-small">学生已转到其他班级，素材由新班级的教师查看。</p>
        ) : (
          <p role="alert" className="text-bad text-small">
            {describeGrowthError(load.error, '暂时无法加载评语素材')}
          </p>
        ))}
      {load.isLoading && <TextSkeleton lines={2} />}
      {load.data && !load.isError && <Material profile={load.data} hasLeft={hasLeft} body={body} onInsert={onInsert} />}
      <p className="text-ink-3 text-note">素材始终为只读；只有点击“插入草稿”才会写入编辑器，之后可直接删除或修改。</p>
    </aside>
  );
}

const NOTHING = '该来源暂无可引用信息';
/**
 * A status that isn't listed, or none at all, is shown as not yet written.
 */
const COMMENT_STATES: Record<string, string> = { PUBLISHED: '已定稿', DRAFT: '草稿中' };

function Material({
  profile,
  hasLeft,
  body,
  onInsert,
}: Pick<CommentMaterialProps, 'hasLeft' | 'body' | 'onInsert'> & { profile: StudentProfile360 }) {
  // The lines are drawn with their own text as the key, and the button inserts them all together.
  const lines = buildCommentMaterialLines(profile);
  // Each area is ready or not by itself, so one that is missing empties only its own row.
  const attendance = readyData(profile.attendance);
  const growth = readyData(profile.growth);
  const grades = readyData(profile.grades);
  // The keys are the labels on the page and their order is the order of the rows. A falsy value
  // turns into the text of NOTHING, but a count of 0 doesn't, since it is already part of a
  // sentence.
  const facts = {
    考勤与请假: attendance && `近 ${attendance.windowDays} 天 · 请假 ${attendance.leavePlans.length} 条`,
    '成长（权威余额）': growth && `成长值 ${growth.growthValueBalance} · 星粒 ${growth.beanBalance}`,
    成绩: grades && `近期记录 ${grades.recent.length} 条`,
    档案观察: profile.observations.state === 'READY' && '仅展示非 PRIVATE 观察；私密跟进不会进入评语素材。',
    // In the profile stands the comment of the present class.
    ...(!hasLeft && { 当前评语状态: COMMENT_STATES[profile.termComment.data?.status ?? ''] ?? '尚未撰写' }),
  };
  // Inserting into an empty draft is allowed; only a null body or a lack of lines disables the
  // button. The handler repeats the null check because the type of body demands it.
  return (
    <>
      <dl className="grid gap-x-4 gap-y-2 max-xl:sm:grid-cols-2">
        {Object.entries(facts).map(([label, text]) => (
          <div key={label}>
            <dt className="text-ink-3 text-note">{label}</dt>
            <dd className="text-ink text-small">{text || NOTHING}</dd>
          </div>
        ))}
      </dl>
      <section aria-label="可插入的评语素材" className="border-line border-t pt-3">
        <h3 className="font-semibold text-ink text-small">可插入的评语素材</h3>
        {lines.map((line) => (
          <p key={line} className="mt-1 text-small">
            {line}
          </p>
        ))}
        {lines.length === 0 && <p className="mt-1 text-small">当前没有可安全引用的素材。</p>}
      </section>
      <div className="flex flex-wrap gap-2">
        <Button
          variant="secondary"
          size="sm"
          disabled={body === null || lines.length === 0}
          onClick={() => body !== null && onInsert(withMaterial(body, lines))}
        >
          插入草稿
        </Button>
        <Link to={`/class/roster/${profile.studentId}${demoQuerySuffix()}`} className={buttonLook('ghost', 'sm')}>
          打开学生全景档案
        </Link>
      </div>
    </>
  );
}
