-- When each stage of the activation was reached, in their order; null: never, or before anything told it. It takes the
-- place of the time of the furthest stage alone, and of the first teaching action, which is one of them.
alter table teacher_facts add column reached_at timestamptz[];
-- Without the first stage, registration, a row is read as one whose earlier events are still to be looked at.
update teacher_facts set reached_at = array(
  select case when n = stage then stage_at when n = 9 then first_taught_at end from generate_series(1, 10) n order by n
);
alter table teacher_facts alter column reached_at set not null, drop column stage_at, drop column first_taught_at;
update jobs set run_at = now() where key = 'RENEW_ALL_FACTS';
