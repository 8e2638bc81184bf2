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
   * Rows of `user_id` and `times`, one for each step or null, of those in `cohort` (`user_id`, `entry_at`, `ends_at`, and
   * `reached_at` as in `teacher_facts`), nobody of whom entered before `since`.
   */
  times: (since: SQL) => SQL;
  /** Rows of `key`, `title`, `once` and `again`: how many of `cohort` went a way beside the steps. */
  branches?: (since: SQL) => SQL;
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
  times: () => sql`select user_id, reached_at as times from cohort`,
};

const successes = FEATURES.map(({ success }) => success);

/** Of each feature that somebody used after entering: when first, and how often. */
const featureUses = (since: SQL) => sql`
  select e.user_id, e.event_name, min(e.at) as at, count(*) as uses
  from cohort c join usage_events e on e.user_id = c.user_id and e.at >= c.entry_at and e.at < c.ends_at
  where e.event_name = any(${textList(successes)}) and e.event_name <> 'page_view' and e.result = 'SUCCESS'
    and e.at >= ${since} group by 1, 2`;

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
  times: (since) => sql`
    select c.user_id, array[c.entry_at, used.at[2], used.at[3]] as times
    from cohort c left join (
      select user_id, array_agg(at order by at) as at from (${featureUses(since)}) uses group by 1
    ) used on used.user_id = c.user_id`,
  branches: (since) => sql`
    select event_name as key, count(*)::int as once, (count(*) filter (where uses > 1))::int as again
    from (${featureUses(since)}) uses group by 1`,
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
  times: () => sql`
    select f.user_id, array[f.entry_at, ${reachedAt('second_active_day')}, third.at, fifth.at] as times
    from cohort f left join ${nextDay(reachedAt('second_active_day'))} third on true
    left join ${nextDay(sql`third.at`)} fourth on true
    left join ${nextDay(sql`fourth.at`)} fifth on true`,
};

export const FUNNELS = [activation, adoption, returning] as const;
