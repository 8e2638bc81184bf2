import { Send, TriangleAlert } from 'lucide-react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Fact, Facts } from '#core/kit/Facts.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import type { Exam } from '../../../contract/exams.ts';

export type PublicationMode = 'publish' | 'withdraw';

const TEXTS = {
  publish: {
    icon: <Send className="text-primary" />,
    title: '私密发布成绩',
    description: '发布后，学生本人和已授权家长可以查看各自成绩。',
    state: '准备发布',
    seenBy: '本人 / 已授权家长',
    confirm: '确认私密发布',
    rulesTitle: '私密可见规则',
    rules: [
      '每位学生只看到自己的成绩。',
      '不展示班级排名、其他学生成绩或教师端分析。',
      '家长必须已有该学生的成绩可见授权。',
    ],
  },
  withdraw: {
    icon: <TriangleAlert className="text-warn" />,
    title: '撤回私密成绩',
    description: '撤回后，学生端和家长端将立即隐藏这场考试，教师端记录保留。',
    state: '已发布',
    seenBy: '教师端保留',
    confirm: '确认撤回发布',
    rulesTitle: '撤回后可以重新核对并再次发布。',
    rules: ['不会删除成绩、修订记录或发布审计记录。'],
  },
};

/** What families see once an exam is published, or see no longer, before the teacher says so. */
export function ExamPublicationDialog({
  open,
  mode,
  exam,
  busy,
  error,
  onClose,
  onSubmit,
}: {
  open: boolean;
  mode: PublicationMode;
  exam: Exam | undefined;
  busy: boolean;
  error: string;
  onClose: () => void;
  onSubmit: () => void;
}) {
  const texts = TEXTS[mode];
  return (
    <Dialog
      open={open}
      busy={busy}
      onClose={onClose}
      title={
        <span className="flex items-center gap-2">
          {texts.icon}
          {texts.title}
        </span>
      }
      description={texts.description}
      cancellable
      footer={
        <Button
          variant={mode === 'publish' ? 'primary' : 'secondary'}
          disabled={!exam?.scoreCount}
          loading={busy}
          loadingText="正在处理…"
          onClick={onSubmit}
        >
          {texts.confirm}
        </Button>
      }
    >
      {exam ? (
        <div className="flex flex-col gap-4">
          <section className="rounded-sheet border border-line px-4 py-3">
            <p className="flex items-start justify-between gap-3">
              <span className="font-semibold text-ink">{exam.title}</span>
              <StatusBadge>{texts.state}</StatusBadge>
            </p>
            <p className="text-note">
              {exam.subjectName} · {exam.occurredOn} · 满分 {exam.fullScore}
            </p>
            <Facts>
              <Fact label="成绩记录">{exam.scoreCount} 条</Fact>
              <Fact label="可见范围">{texts.seenBy}</Fact>
            </Facts>
          </section>
          <section className="text-small">
            <h3 className="font-semibold text-ink">{texts.rulesTitle}</h3>
            {texts.rules.map((rule) => (
              <p key={rule}>{rule}</p>
            ))}
          </section>
          {error ? (
            <p role="alert" className="text-bad text-small">
              {error}
            </p>
          ) : null}
        </div>
      ) : null}
    </Dialog>
  );
}
