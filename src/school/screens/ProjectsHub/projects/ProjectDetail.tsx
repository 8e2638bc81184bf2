/*
 * Shows one project: its state with the buttons that change it, four counts, the description, and
 * the section that the view asks for. A section lists entries and, where the project's
 * allowedActions permit, offers a form to add one. The texts being typed belong to the parent and
 * change through onType. Writes go to onWrite as functions that yield the changed detail; nothing
 * is altered here, so new rows appear once the parent passes a new collection.
 */
import { User } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Figure, FigureGrid } from '#core/kit/FigureGrid.tsx';
import { LimitedInput } from '#core/kit/LimitedField.tsx';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { momentText } from '#core/time/moment-text.ts';
import {
  addTaskParticipant,
  appendTaskDocument,
  appendTaskOutcome,
  appendTaskRecord,
  transitionTaskCollection,
} from '../../../client/task-collections.ts';
import {
  LONGEST_COLLECTION_TITLE,
  LONGEST_DESCRIPTION,
  SHORTEST_RECORD,
  type TaskCollectionDetail,
} from '../../../contract/task-collections.ts';
import { collectionStates, kindLabels, phaseLabel, transitionsOf } from '../../../model/task-collections.ts';
import type { ProjectView } from '../ProjectsHub.tsx';
import { StudentPicker } from './StudentPicker.tsx';
import type { StudentOption } from './use-personal-student-options.ts';

/** What is being added. It stays while the teacher looks at another view or project. */
export interface TypedTexts {
  /**
   * Kept as typed, spaces included; it is trimmed when its length is judged and when it is sent.
   */
  record: string;
  /** Of a document or an outcome. */
  title: string;
  /**
   * Comes from the picker if isPersonal, and is typed in as text otherwise. Empty means none.
   */
  studentId: string;
}

interface ProjectDetailProps {
  view: ProjectView;
  collection: TaskCollectionDetail;
  /**
   * Decides how a participant is named: picked from options, or given by id.
   */
  isPersonal: boolean;
  /** Undefined while they are read. */
  options: StudentOption[] | undefined;
  typed: TypedTexts;
  /**
   * Takes just the fields that change; the parent merges them into the others.
   */
  onType: (change: Partial<TypedTexts>) => void;
  isBusy: boolean;
  /**
   * The steps are passed uncalled, so that the request starts inside the parent's write, which
   * handles the busy state, the notice and errors. Resolves to whether it worked.
   */
  onWrite: (steps: () => Promise<TaskCollectionDetail>, done: string) => Promise<boolean>;
}

/** A project with what the view is about. */
export function ProjectDetail(props: ProjectDetailProps) {
  const { view, collection, typed, onType, isBusy, onWrite } = props;
  const { record, title } = typed;
  // The permission travels with the project, so a reply that brings other allowedActions also
  // changes which forms are offered.
  const may = (action: string) => collection.allowedActions.includes(action);
  const { label, tone } = collectionStates[collection.status];

  // The last argument names the fields to reset: { record: '' } leaves title and studentId as they
  // are.
  async function append(steps: () => Promise<TaskCollectionDetail>, done: string, emptied: Partial<TypedTexts>) {
    await onWrite(steps, done);
    onType(emptied);
  }

  // Functions, not elements, so only the section of the current view is built. The Record type
  // makes the compiler demand an entry for each ProjectView.
  const sections: Record<ProjectView, () => ReactNode> = {
    // A new record is filed under the phase the project is in now. Readiness counts trimmed
    // characters: if the shortest were 2, ' a ' would not do. The longest is checked by
    // AppendForm.
    logs: () => (
      <Section
        title="过程日志"
        empty={<StatusPanel compact title="暂无过程记录" description="项目启动后可追加可追溯记录。" />}
        rows={collection.records.map(({ id, phase, recordedAt, content }) => (
          <li key={id} className="py-2">
            <p className="text-ink-3 text-note">
              {phaseLabel(phase)} · {momentText(recordedAt)}
            </p>
            <p className="whitespace-pre-line text-ink wrap-anywhere">{content}</p>
          </li>
        ))}
      >
        {may('APPEND_RECORD') && (
          <AppendForm
            placeholder="记录本阶段关键进展"
            button="追加记录"
            maxLength={LONGEST_DESCRIPTION}
            text={record}
            isReady={!isBusy && record.trim().length >= SHORTEST_RECORD}
            onChange={(text) => onType({ record: text })}
            onAppend={() =>
              append(() => appendTaskRecord(collection, collection.phase, record.trim()), '过程记录已追加。', {
                record: '',
              })
            }
          />
        )}
      </Section>
    ),
    // Shares typed.title with the outcomes, so a name begun here also stands in their field. In
    // the rows title is renamed to name, because title already means the typed text.
    works: () => (
      <Section
        title="作品与资料"
        empty={<StatusPanel compact title="暂无作品资料" description="这里只登记真实资料引用，不提供模拟上传。" />}
        rows={collection.documents.map(({ id, title: name, kind }) => (
          <Entry key={id} name={name} badge={<StatusBadge>{kind === 'WORK' ? '作品' : '资料'}</StatusBadge>} />
        ))}
      >
        {may('APPEND_DOCUMENT') && (
          <AppendForm
            placeholder="作品或资料名称"
            button="登记资料"
            text={title}
            isReady={!isBusy && title.trim() !== ''}
            onChange={(text) => onType({ title: text })}
            onAppend={() =>
              append(() => appendTaskDocument(collection, title.trim()), '资料引用已登记。', { title: '' })
            }
          />
        )}
      </Section>
    ),
    // APPROVED alone gets the success tone; other states get the warning tone. A kind other than
    // CERTIFICATE is labelled as an outcome.
    outcomes: () => (
      <Section
        title="成果与证书"
        empty={<StatusPanel compact title="暂无成果" description="可登记待审核成果或证书引用。" />}
        rows={collection.outcomes.map(({ id, title: name, kind, status }) => (
          <Entry
            key={id}
            name={name}
            badge={
              <StatusBadge tone={status === 'APPROVED' ? 'success' : 'warning'}>
                {kind === 'CERTIFICATE' ? '证书' : '成果'} · {status}
              </StatusBadge>
            }
          />
        ))}
      >
        {may('APPEND_OUTCOME') && (
          <AppendForm
            placeholder="成果名称"
            button="登记成果"
            text={title}
            isReady={!isBusy && title.trim() !== ''}
            onChange={(text) => onType({ title: text })}
            onAppend={() => append(() => appendTaskOutcome(collection, title.trim()), '成果已登记。', { title: '' })}
          />
        )}
      </Section>
    ),
    // Both remaining views show the participants; what sets competitions apart is the list that
    // the page loads.
    all: () => <Participants {...props} />,
    competitions: () => <Participants {...props} />,
  };

  // The buttons in the head come from transitionsOf, and each sends its own transition through
  // onWrite. The figures are read from the project's count fields, not from the lengths of the
  // lists below. An empty description takes up no part of the sheet.
  return (
    <Sheet>
      <SheetHead
        title={collection.title}
        count={<StatusBadge tone={tone}>{label}</StatusBadge>}
        description={`${kindLabels[collection.kind]} · 当前阶段：${phaseLabel(collection.phase)} · 版本 ${collection.version}`}
      >
        {transitionsOf(collection).map((step) => (
          <Button
            key={step.label}
            variant="secondary"
            size="sm"
            onClick={() => onWrite(() => transitionTaskCollection(collection, step.transition), '项目状态已更新。')}
          >
            {step.label}
          </Button>
        ))}
      </SheetHead>
      <div className="border-line border-t [&>div>div]:rounded-none [&>div>div]:border-0">
        <FigureGrid>
          <Figure label="参与者" value={collection.participantCount} />
          <Figure label="过程记录" value={collection.recordCount} />
          <Figure label="作品资料" value={collection.documentCount} />
          <Figure label="成果证书" value={collection.outcomeCount} />
        </FigureGrid>
      </div>
      {collection.description && (
        <SheetPart className="whitespace-pre-line text-small wrap-anywhere">{collection.description}</SheetPart>
      )}
      {sections[view]()}
    </Sheet>
  );
}

/**
 * Lists who takes part and lets one add a student. Picker and text form fill the same
 * typed.studentId and share isReady and add, so they differ only in how the id is entered.
 */
function Participants(props: ProjectDetailProps) {
  const { collection, isPersonal, options, isBusy, onType, onWrite } = props;
  const { studentId } = props.typed;
  const setStudentId = (id: string) => onType({ studentId: id });
  // Compares by studentId, since a participant's id is the key of its own row. With s1 and s2
  // taking part, the options s1, s2, s3 shrink to s3. Options still being read stay undefined,
  // which the picker tells apart from an empty list.
  const taken = new Set(collection.participants.map((participant) => participant.studentId));
  const isReady = !isBusy && studentId.trim() !== '';

  async function add() {
    await onWrite(() => addTaskParticipant(collection, studentId.trim()), '参与学生已添加。');
    setStudentId('');
  }

  return (
    <Section
      title="参与学生"
      empty={<StatusPanel compact title="暂无参与学生" description="项目事实存在，但尚未绑定学生。" />}
      rows={collection.participants.map(({ id, fullName, studentNo }) => (
        <li key={id} className="flex min-h-11 items-center gap-2 text-ink">
          <User className="text-ink-3" />
          {fullName} · {studentNo}
        </li>
      ))}
    >
      {collection.allowedActions.includes('MANAGE_PARTICIPANTS') &&
        (isPersonal ? (
          <div className="mt-3 flex items-start gap-2">
            <StudentPicker
              options={options?.filter(({ id }) => !taken.has(id))}
              studentId={studentId}
              onChange={setStudentId}
            />
            <Button variant="secondary" disabled={!isReady} onClick={add}>
              添加参与者
            </Button>
          </div>
        ) : (
          <AppendForm
            placeholder="学生 UUID"
            button="添加参与者"
            text={studentId}
            isReady={isReady}
            onChange={setStudentId}
            onAppend={add}
          />
        ))}
    </Section>
  );
}

/**
 * Puts the adding form above the rows. A form that is not permitted arrives as false, which React
 * renders as nothing.
 */
function Section({
  title,
  rows,
  empty,
  children,
}: {
  title: string;
  /**
   * Must be li elements with keys, as they go straight into the ul. With none, empty is shown
   * instead of the list.
   */
  rows: ReactNode[];
  empty: ReactNode;
  children: ReactNode;
}) {
  return (
    <SheetPart>
      <h3 className="font-semibold text-ink">{title}</h3>
      {children}
      {rows.length > 0 ? <ul className="mt-2 divide-y divide-line">{rows}</ul> : <div className="mt-3">{empty}</div>}
    </SheetPart>
  );
}

/**
 * The name may shrink and break anywhere, so a long one wraps and does not push the badge out of
 * the row.
 */
function Entry({ name, badge }: { name: string; badge: ReactNode }) {
  return (
    <li className="flex min-h-11 items-center justify-between gap-3 py-1.5">
      <span className="min-w-0 text-ink wrap-anywhere">{name}</span>
      {badge}
    </li>
  );
}

/**
 * A single text field with its submit button, controlled by the caller. The caller's isReady
 * covers a running write and missing text; this form adds the upper limit. onAppend gets no
 * argument, because the caller holds the text.
 */
function AppendForm({
  placeholder,
  button,
  maxLength = LONGEST_COLLECTION_TITLE,
  text,
  isReady,
  onChange,
  onAppend,
}: {
  placeholder: string;
  button: string;
  /**
   * Records pass LONGEST_DESCRIPTION; the other users of this form keep the limit of a project
   * title.
   */
  maxLength?: number;
  text: string;
  isReady: boolean;
  onChange: (text: string) => void;
  onAppend: () => void;
}) {
  // Measures the trimmed text, which is what callers send: with a limit of 5, ' abcde ' has 7
  // characters but counts as 5 and may go.
  const canAppend = isReady && text.trim().length <= maxLength;
  return (
    <form
      className="mt-3 flex items-start gap-2"
      onSubmit={(event) => {
        // Keeps the browser from loading a page; the text leaves through onAppend.
        event.preventDefault();
        if (canAppend) onAppend();
      }}
    >
      <LimitedInput
        quiet
        aria-label={placeholder}
        placeholder={placeholder}
        maxLength={maxLength}
        value={text}
        onValueChange={onChange}
        className="flex-1"
      />
      <Button type="submit" variant="secondary" disabled={!canAppend}>
        {button}
      </Button>
    </form>
  );
}
