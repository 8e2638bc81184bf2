create table term_comments (
  id uuid primary key default gen_random_uuid(),
  class_id uuid not null references classes on delete cascade,
  student_id uuid not null references students on delete cascade,
  academic_year text not null,
  term_name text not null,
  status text not null default 'DRAFT',
  body text not null,
  version integer not null default 1,
  published_at timestamptz,
  updated_at timestamptz not null default now(),
  updated_by integer,
  unique (class_id, academic_year, term_name, student_id)
);
create index term_comments_student on term_comments (student_id);

-- What a finalised comment said before and after each correction.
create table term_comment_corrections (
  id uuid primary key default gen_random_uuid(),
  comment_id uuid not null references term_comments on delete cascade,
  body_before text not null,
  body_after text not null,
  reason text not null,
  corrected_by integer,
  corrected_at timestamptz not null default now()
);
create index term_comment_corrections_comment on term_comment_corrections (comment_id);
