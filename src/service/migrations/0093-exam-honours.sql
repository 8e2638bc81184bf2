-- A class is honoured for some exams. `cohort` holds the scores of the whole grade as they were frozen; `honours` what
-- was decided by them, for the class and its students.
create table exam_honours (
  id uuid primary key default gen_random_uuid(),
  class_id uuid not null references classes on delete cascade,
  title text not null,
  status text not null default 'DRAFT' check (status in ('DRAFT', 'FINALIZED', 'INVALIDATED', 'SUPERSEDED')),
  passing_rate double precision not null,
  excellent_rate double precision not null,
  comparison_id uuid references exam_honours on delete set null,
  supersedes_id uuid references exam_honours on delete set null,
  exam_ids uuid[] not null,
  exams jsonb not null,
  cohort jsonb not null,
  cohort_size integer not null,
  honours jsonb not null default '{}',
  created_by integer not null references users,
  created_at timestamptz not null default now(),
  finalized_at timestamptz
);
create index exam_honours_class on exam_honours (class_id);
create index exam_honours_exams on exam_honours using gin (exam_ids);

-- Honours stand on published scores: with one of them corrected or an exam withdrawn they count no more, whoever did it.
create function invalidate_corrected_honours() returns trigger language plpgsql as $$
begin
  update exam_honours set status = 'INVALIDATED'
  where id in (
    select exam_honours.id
    from new_rows
    join old_rows using (id)
    join exam_honours on exam_ids @> array[new_rows.exam_id] and cohort ? new_rows.student_id::text
    where (new_rows.status, new_rows.raw_score) is distinct from (old_rows.status, old_rows.raw_score))
  and status in ('DRAFT', 'FINALIZED');
  return null;
end $$;
create trigger scores_corrected after update on scores
  referencing old table as old_rows new table as new_rows for each statement execute function invalidate_corrected_honours();

create function invalidate_withdrawn_honours() returns trigger language plpgsql as $$
begin
  update exam_honours set status = 'INVALIDATED' where exam_ids @> array[new.id] and status in ('DRAFT', 'FINALIZED');
  return null;
end $$;
create trigger exams_withdrawn after update of status on exams for each row
  when (old.status = 'PUBLISHED' and new.status = 'READY') execute function invalidate_withdrawn_honours();
