-- An exam of one subject on one day. Which classes it concerns follows from who made it, then from who sat it.
create table exams (
  id uuid primary key default gen_random_uuid(),
  account_id uuid not null references accounts,
  code text not null,
  title text not null,
  academic_year text not null,
  term_name text not null,
  occurred_on date not null,
  subject_code text not null,
  subject_name text not null,
  full_score double precision not null check (full_score > 0),
  status text not null default 'READY' check (status in ('READY', 'PUBLISHED', 'ARCHIVED')),
  created_by integer not null references users,
  created_at timestamptz not null default now(),
  published_at timestamptz,
  archived_at timestamptz,
  unique (account_id, code)
);
create index exams_day on exams (account_id, occurred_on);

create table exam_items (
  exam_id uuid not null references exams on delete cascade,
  code text not null,
  sequence integer not null,
  item_type text not null,
  full_score double precision not null,
  primary key (exam_id, code)
);

-- The class is that of the day: it stays with the score when the student moves or the class is deleted.
create table scores (
  id uuid primary key default gen_random_uuid(),
  exam_id uuid not null references exams on delete cascade,
  student_id uuid not null references students on delete cascade,
  class_id uuid not null,
  class_name text not null,
  status text not null check (status in ('PRESENT', 'ABSENT', 'EXEMPT', 'MISSING')),
  raw_score double precision,
  version integer not null default 1,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  unique (exam_id, student_id),
  check ((status = 'PRESENT') = (raw_score is not null))
);
create index scores_student on scores (student_id);

-- Which classes sat an exam, and how many of their scores are entered. The database counts along: lists of exams would
-- otherwise read every score of the school.
create table exam_classes (
  exam_id uuid not null references exams on delete cascade,
  class_id uuid not null,
  score_count integer not null,
  primary key (exam_id, class_id)
);

create function count_exam_scores() returns trigger language plpgsql as $$
begin
  if tg_op <> 'INSERT' then
    update exam_classes set score_count = score_count - gone.scores
    from (select exam_id, class_id, count(*) as scores from old_rows where status <> 'MISSING' group by 1, 2) gone
    where exam_classes.exam_id = gone.exam_id and exam_classes.class_id = gone.class_id;
  end if;
  if tg_op <> 'DELETE' then
    insert into exam_classes
    select exam_id, class_id, count(*) from new_rows where status <> 'MISSING' group by 1, 2 order by 1, 2
    on conflict (exam_id, class_id) do update set score_count = exam_classes.score_count + excluded.score_count;
  end if;
  return null;
end $$;
create trigger scores_added after insert on scores
  referencing new table as new_rows for each statement execute function count_exam_scores();
create trigger scores_changed after update on scores
  referencing old table as old_rows new table as new_rows for each statement execute function count_exam_scores();
create trigger scores_removed after delete on scores
  referencing old table as old_rows for each statement execute function count_exam_scores();

create table score_items (
  score_id uuid not null references scores on delete cascade,
  code text not null,
  selected_option text,
  score double precision not null,
  primary key (score_id, code)
);

-- Every change of a score, with what it was and what it became.
create table score_revisions (
  id uuid primary key default gen_random_uuid(),
  score_id uuid not null references scores on delete cascade,
  version_before integer not null,
  version_after integer not null,
  state_before jsonb,
  state_after jsonb not null,
  reason text not null,
  revised_by integer not null references users,
  created_at timestamptz not null default now()
);
create index score_revisions_score on score_revisions (score_id);

create table score_imports (
  id uuid primary key default gen_random_uuid(),
  exam_id uuid not null references exams on delete cascade,
  created_by integer not null references users,
  source_filename text not null,
  source_fingerprint text not null,
  mapping jsonb not null,
  created_at timestamptz not null default now(),
  committed_at timestamptz,
  applied integer,
  created_students integer
);
create index score_imports_exam on score_imports (exam_id);
create index score_imports_created on score_imports (created_at);

-- As they were sent, with what the last check said; without an action until then. Removed after a day.
create table score_import_rows (
  import_id uuid not null references score_imports on delete cascade,
  row_number integer not null,
  content jsonb not null,
  action text,
  errors text[] not null default '{}',
  primary key (import_id, row_number)
);
