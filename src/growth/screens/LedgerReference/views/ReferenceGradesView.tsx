/*
 * Lets the teacher enter or correct exam scores and then publish them in the preview. Each score
 * field commits its value as SET_SCORE, and the three figures at the top are derived afresh from
 * the shared state. Publishing takes two steps: the button opens a dialog, and only its
 * confirmation sends PUBLISH_GRADES. The published flag is in the shared state, while the open
 * dialog is known to this view alone.
 */
import { Pencil, TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { summarizeScores } from '../../../model/ledger-reference.ts';
import {
  ReferenceList,
  ReferenceListRow,
  ReferenceNote,
  ReferenceSection,
  ReferenceStatTile,
  ReferenceStudentAvatar,
  StatTiles,
  TaskHead,
} from '../pieces.tsx';
import type { ReferenceViewProps } from '../reference-page.ts';
import { ReferenceScoreField } from './ReferenceScoreField.tsx';

export function ReferenceGradesView({ state, send }: ReferenceViewProps) {
  const { students, scores, gradesPublished } = state;
  // Both figures are derived on render and stored nowhere in this view, so they follow each
  // committed score. The number entered is the rest: with 8 students and 3 missing, the tile shows
  // 5 of 8.
  const { average, missing } = summarizeScores(state);
  // Local, so the question does not outlive a change of view.
  const [isAsking, setAsking] = useState(false);
  // Shared by cancelling, by the dialog's own onClose and by confirming; on its own it publishes
  // nothing.
  const close = () => setAsking(false);
  // An absent average shows as a dash, yet an average of 0 is still shown as 0, because "??"
  // replaces only null and undefined. For the same reason a score of 0 reaches its field as 0,
  // while a student without an entry gets null. The missing tile turns from danger to success once
  // the count is 0.
  return (
    <>
      <TaskHead
        kicker="当前考试"
        title="七月语文综合练习"
        note="满分 100 · 允许补录与更正"
        badge={
          <StatusBadge tone={gradesPublished ? 'success' : 'warning'}>
            {gradesPublished ? '已模拟发布' : '未发布'}
          </StatusBadge>
        }
      />
      <StatTiles>
        <ReferenceStatTile label="平均分" value={average ?? '—'} tone="success" />
        <ReferenceStatTile label="已录入" value={students.length - missing} hint={`共 ${students.length} 人`} />
        <ReferenceStatTile label="待补录" value={missing} tone={missing > 0 ? 'danger' : 'success'} />
      </StatTiles>
      <ReferenceNote tone="blue">
        参考逻辑保留“批量导入 + 单人补录”双入口；本页只演示手工补录，不读取文件。
      </ReferenceNote>
      <ReferenceSection title="成绩明细" description="修改后回到未发布状态">
        <ReferenceList>
          {students.map((student) => (
            <ReferenceListRow
              key={student.id}
              leading={<ReferenceStudentAvatar student={student} size="small" />}
              title={student.name}
              meta={
                <span className="inline-flex items-center gap-1 [&>svg]:size-3">
                  <Pencil />
                  可更正留痕
                </span>
              }
              trailing={
                <ReferenceScoreField
                  student={student}
                  score={scores[student.id] ?? null}
                  onCommit={(score) => send({ type: 'SET_SCORE', studentId: student.id, score })}
                />
              }
            />
          ))}
        </ReferenceList>
      </ReferenceSection>
      <Button block onClick={() => setAsking(true)}>
        发布前确认
      </Button>
      <Dialog
        open={isAsking}
        onClose={close}
        width="sm"
        title={
          <span className="flex items-center gap-2">
            <TriangleAlert className="size-5 text-warn" />
            确认模拟发布？
          </span>
        }
        description={`当前还有 ${missing} 名学生未录入。发布后仍可更正，但正式功能必须保留更正历史。`}
        footer={
          <>
            <Button variant="secondary" onClick={close}>
              继续检查
            </Button>
            <Button
              onClick={() => {
                // Sent whatever the number of missing scores: the dialog states that number, and
                // the teacher decides.
                send({ type: 'PUBLISH_GRADES' });
                close();
              }}
            >
              确认模拟发布
            </Button>
          </>
        }
      />
    </>
  );
}
