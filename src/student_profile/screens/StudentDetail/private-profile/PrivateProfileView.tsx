/*
 * Turns the state of usePrivateProfile into what the teacher sees: a skeleton, a failure panel,
 * the locked summary, or the observations with the editor above them. `view` picks the branch, and
 * the order of the tests matters, since each one narrows what the next may assume. The buttons
 * only open the dialog or start an edit; requests and checks stay in the hook.
 */
import { Button } from '#core/kit/Button.tsx';
import { Figure, FigureGrid } from '#core/kit/FigureGrid.tsx';
import { TextSkeleton } from '#core/kit/Skeleton.tsx';
import { StatusPanel, type StatusPanelTone } from '#core/kit/StatusPanel.tsx';
import type { ProfileDimension } from '#roster/contract/private-profile.ts';
import type { PrivateProfileFailure } from '../../../model/private-profile.ts';
import { formatProfileDateTime, observationValueText } from '../../../model/profile-texts.ts';
import { ObservationEditor } from './ObservationEditor.tsx';
import type { PrivateProfileAccess } from './use-private-profile.ts';

interface FailurePanel {
  tone: StatusPanelTone;
  title: string;
  description: string;
  /** Asks for the purpose once more. */
  action?: string;
}

/**
 * Typed by the failure kinds, so a new kind does not compile without its panel. The two without an
 * `action` show no button even where unlocking is allowed.
 */
const FAILURES: Record<PrivateProfileFailure, FailurePanel> = {
  forbidden: {
    tone: 'permission',
    title: '当前无法查看私密画像',
    description: '服务端未授予当前请求查看权限。',
  },
  unauthenticated: {
    tone: 'error',
    title: '登录状态已失效',
    description: '请重新登录后再尝试查看私密画像。',
  },
  expired: {
    tone: 'error',
    title: '私密画像授权已失效',
    description: '本次授权已失效，未继续保留画像内容。',
    action: '重新确认查看',
  },
  conflict: {
    tone: 'error',
    title: '画像版本发生变化',
    description: '服务端画像已被其他操作更新，本页未覆盖权威数据。请重新确认后读取最新版本。',
    action: '重新读取',
  },
  error: {
    tone: 'error',
    title: '暂时无法读取私密画像',
    description: '请稍后重试；学生基础资料不受影响。',
    action: '重新确认查看',
  },
};

export function PrivateProfileView({ access }: { access: PrivateProfileAccess }) {
  const { view, message, profile, mayUnlock, mayEdit, openDialog } = access;
  if (view === 'loading') {
    return (
      <div role="status" aria-label="正在读取学生私密画像">
        <TextSkeleton lines={3} />
      </div>
    );
  }
  // What passes this test is a failure and has a panel. A new state that is not a failure must be
  // added to the condition, or it would be looked up there.
  if (view !== 'locked' && view !== 'unlocked' && view !== 'empty') {
    // `description` is taken out of the rest because a message from the hook goes first; the fixed
    // text only fills in when that message is blank.
    const { action, description, ...panel } = FAILURES[view];
    return (
      <StatusPanel
        {...panel}
        compact
        description={message || description}
        action={
          action &&
          mayUnlock && (
            <Button variant="secondary" size="sm" onClick={openDialog}>
              {action}
            </Button>
          )
        }
      />
    );
  }
  // Without a profile there is nothing to show, whatever the view says, so the locked state is the
  // fallback. It also assures the last line of a profile.
  if (view === 'locked' || !profile) return <Locked access={access} />;
  // Whoever may edit goes on to the observations even when there are none, because the button for
  // entering the first values is there.
  if (view === 'empty' && !mayEdit) {
    return (
      <StatusPanel compact title="暂无已记录画像" description="服务端没有返回可展示的画像维度，未用默认值补齐。" />
    );
  }
  return <Observations access={access} dimensions={profile.dimensions} />;
}

/**
 * Shows what is known without a grant. The message also tells why a profile has gone, for instance
 * after the grant ran out. Without a summary the figures are left out; with two of three
 * dimensions filled they read 2 / 3.
 */
function Locked({ access: { summary, message, mayUnlock, openDialog } }: { access: PrivateProfileAccess }) {
  return (
    <div className="flex flex-col items-start gap-3">
      {summary && (
        <div className="w-full max-md:-mx-4 max-md:w-auto max-md:self-stretch">
          <FigureGrid columns={2}>
            <Figure
              label="画像完整度"
              value={summary.completeness.completed}
              unit={`/ ${summary.completeness.total}`}
            />
            <Figure
              label="最近更新时间"
              value={<span className="text-lead">{formatProfileDateTime(summary.updatedAt)}</span>}
            />
          </FigureGrid>
        </div>
      )}
      {message && (
        <p role="status" className="text-small">
          {message}
        </p>
      )}
      {mayUnlock ? (
        <Button variant="secondary" onClick={openDialog}>
          确认后查看私密画像
        </Button>
      ) : (
        <p className="text-small">当前服务端未允许解锁具体画像值。</p>
      )}
    </div>
  );
}

/** As many as the page has room for; the service knows no others. */
const SLOTS = [0, 1, 2];

function Observations({ access, dimensions }: { access: PrivateProfileAccess; dimensions: ProfileDimension[] }) {
  // The edit button is offered only in the states `ready` and `empty`, so it is gone while an edit
  // is open. The line about viewing only is for those whom the summary lets edit but whose present
  // grant does not. The panels below take their values from the stored profile and not from the
  // draft, so the old values stay in sight during an edit.
  const { message, grant, summary, mayEdit, editState, startEdit } = access;
  return (
    <div className="flex flex-col gap-4">
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2 text-small">
        <p role="status">{message}</p>
        {grant && <p className="text-ink-3">授权至 {formatProfileDateTime(grant.expiresAt)}</p>}
        {summary?.canEdit && !mayEdit && <p className="text-ink-3">当前短时授权仅支持查看，暂不开放基础维度调整。</p>}
        {mayEdit && (editState === 'ready' || editState === 'empty') && (
          <Button variant="secondary" size="sm" className="ml-auto" onClick={startEdit}>
            调整基础维度
          </Button>
        )}
      </div>
      {mayEdit && editState === 'editing' && <ObservationEditor access={access} dimensions={dimensions} />}
      <div className="grid gap-4 md:grid-cols-3">
        {SLOTS.map((slot) => (
          <Observation key={slot} dimension={dimensions[slot]} />
        ))}
      </div>
    </div>
  );
}

/**
 * Two kinds of absence look alike but differ: without a dimension the slot holds only the
 * placeholder, while a dimension without a value keeps its label and its origin.
 */
function Observation({ dimension }: { dimension: ProfileDimension | undefined }) {
  if (!dimension) return <StatusPanel compact title="暂无记录" description="暂无画像数据。" />;
  const { label, value, unit, source, observedAt, confidence } = dimension;
  // A null text means there is no value to show. Further down, confidence is a fraction: 0.856 is
  // printed as 86%, and 0 as 0%, since only null leaves the line out.
  const text = observationValueText(value, unit);
  return (
    <section
      aria-label={label}
      className="border-line max-md:border-t max-md:pt-3 md:not-first:border-l md:not-first:pl-4"
    >
      <h3 className="text-small">{label}</h3>
      {text === null ? (
        <StatusPanel compact title="暂无记录" description="该维度没有可展示的值。" />
      ) : (
        <p className="font-semibold text-figure text-ink">{text}</p>
      )}
      <dl className="mt-1 text-ink-3 text-note">
        <Origin label="来源" text={source ?? '未提供'} />
        {observedAt && <Origin label="观察时间" text={formatProfileDateTime(observedAt)} />}
        {confidence !== null && <Origin label="置信度" text={`${Math.round(confidence * 100)}%`} />}
      </dl>
    </section>
  );
}

const Origin = ({ label, text }: { label: string; text: string }) => (
  <div className="flex gap-2">
    <dt>{label}</dt>
    <dd>{text}</dd>
  </div>
);
