import { type SQL, sql } from 'drizzle-orm';
import { ACTIVATION_STAGES } from '../../../contract/people.ts';
import { reachedAt } from '../../../service/people/facts.ts';
import type { FunnelStep, FunnelTopic } from '../../contract/funnels.ts';
import { dayOf } from '../days.ts';
import { FEATURES } from '../features/features.ts';
import { textList } from '../usage-days.ts';

export interface FunnelDefinition {
  key: string;
  title: string;
  category: FunnelTopic;
  /** Another one whenever what is counted changes. */
  version: string;
  entryDefinition: string;
  /** When somebody enters, of `teacher_facts f` and `users u`. */
  entry: SQL;
  /** The first one is entering. */
  steps: readonly Pick<FunnelStep, 'key' | 'label' | 'evidence'>[];
  /**
   * When each step was reached, as an array, by a member of `cohort f` (`user_id`, `entry_at`, `ends_at`, and
   * `reached_at` as in `teacher_facts`). Each member is looked up on her own: for a whole cohort at once the database
   * misjudges the amount, and chooses a slow way.
   */
  times: SQL;
  /** Rows of `key`, `once` and `again`: how many of `cohort` went a way beside the steps. */
  branches?: SQL;
}

/** The first event on a later day than this one: the index finds it at once. */
const nextDay = (at: SQL) => sql`lateral (
  select min(e.at) as at from usage_events e
  where e.user_id = f.user_id and e.at >= (${dayOf(at)} + 1)::timestamp at time zone 'Asia/Shanghai'
)`;

const evidence: Record<keyof typeof ACTIVATION_STAGES, FunnelStep['evidence']> = {
  registered: 'FACT',
  created_class: 'FACT',
  student_page: 'PAGE',
  student_import_opened: 'EVENT',
  student_import_started: 'EVENT',
  student_import_mapping_reached: 'EVENT',
  student_import_succeeded: 'EVENT',
  ten_students: 'FACT',
  first_teaching_action: 'FACT',
  second_active_day: 'PAGE',
};
const activationSteps = Object.entries(ACTIVATION_STAGES).map(([key, label]) => ({
  key,
  label,
  evidence: evidence[key as keyof typeof evidence],
}));

const activation: FunnelDefinition = {
  key: 'activation',
  title: '注册到首次教学使用',
  category: 'activation',
  version: '1',
  entryDefinition: '在入组区间内注册的教师',
  entry: sql`u.created_at`,
  steps: activationSteps,
  times: sql`f.reached_at`,
};

const successes = FEATURES.map(({ success }) => success);

/** Of each feature that she used after entering: when first, and how often. */
const featureUses = sql`
  select event_name, min(at) as at, count(*) as uses from usage_events
  where user_id = f.user_id and at >= f.entry_at and at < f.ends_at
    and event_name = any(${textList(successes)}) and event_name <> 'page_view' and result = 'SUCCESS'
  group by 1`;

const firstTeaching = { key: 'first_teaching_action', label: '首次教学动作', evidence: 'FACT' } as const;
const taught = {
  version: '1',
  entryDefinition: '在入组区间内完成首次教学动作的教师',
  entry: reachedAt('first_teaching_action'),
};

const adoption: FunnelDefinition = {
  ...taught,
  key: 'adoption',
  title: '教学功能采用',
  category: 'adoption',
  steps: [
    firstTeaching,
    { key: 'second_feature', label: '用到第 2 项功能', evidence: 'EVENT' },
    { key: 'third_feature', label: '用到第 3 项功能', evidence: 'EVENT' },
  ],
  times: sql`(
    select array[f.entry_at, first.at[2], first.at[3]]
    from (select array_agg(at order by at) as at from (${featureUses}) uses) first)`,
  branches: sql`
    select event_name as key, count(*)::int as once, (count(*) filter (where uses > 1))::int as again
    from cohort f cross join lateral (${featureUses}) uses group by 1`,
};

const returning: FunnelDefinition = {
  ...taught,
  key: 'return',
  title: '持续回到工作台',
  category: 'retention',
  steps: [
    firstTeaching,
    { key: 'second_day', label: '第 2 个使用日', evidence: 'PAGE' },
    { key: 'third_day', label: '第 3 个使用日', evidence: 'PAGE' },
    { key: 'fifth_day', label: '第 5 个使用日', evidence: 'PAGE' },
  ],
  times: sql`(
    select array[f.entry_at, ${reachedAt('second_active_day')}, third.at, fifth.at]
    from ${nextDay(reachedAt('second_active_day'))} third, ${nextDay(sql`third.at`)} fourth,
      ${nextDay(sql`fourth.at`)} fifth)`,
};

export const FUNNELS = [activation, adoption, returning] as const;
