-- One circle for each teacher, and one for each name in a region: of many founders at the same moment one is first.
create unique index circles_creator on organizations (creator_user_id) where kind = 'CIRCLE' and status = 'ACTIVE';
create unique index circles_name on organizations (name, province, city, district) nulls not distinct
  where kind = 'CIRCLE' and status = 'ACTIVE';

create table circle_resources (
  id uuid primary key default gen_random_uuid(),
  circle_id uuid not null references organizations on delete cascade,
  author_user_id integer not null references users,
  title text not null,
  description text not null default '',
  category text not null
    check (category in ('LESSON_PLAN', 'PRESENTATION', 'WORKSHEET', 'SCHOOL_TEMPLATE', 'OTHER')),
  status text not null default 'DRAFT'
    check (status in ('DRAFT', 'PENDING_REVIEW', 'PUBLISHED', 'REJECTED', 'WITHDRAWN', 'REMOVED')),
  moderation_reason text,
  created_at timestamptz not null default now(),
  submitted_at timestamptz,
  published_at timestamptz,
  -- When it was withdrawn or taken down: its files go 30 days later.
  closed_at timestamptz
);
create index circle_resources_published on circle_resources (circle_id, published_at desc, id)
  where status = 'PUBLISHED';
create index circle_resources_pending on circle_resources (circle_id, submitted_at)
  where status = 'PENDING_REVIEW';
create index circle_resources_author on circle_resources (author_user_id, circle_id);
create index circle_resources_closed on circle_resources (closed_at) where closed_at is not null;

create table circle_resource_files (
  id uuid primary key references file_objects on delete cascade,
  resource_id uuid not null references circle_resources on delete cascade,
  circle_id uuid not null references organizations on delete cascade,
  size bigint not null,
  -- Names the upload: sent again, it finds the file that it left here.
  upload_key text,
  created_at timestamptz not null default clock_timestamp()
);
create index circle_resource_files_resource on circle_resource_files (resource_id);
create index circle_resource_files_space on circle_resource_files (circle_id) include (size);

create table circle_resource_reports (
  id uuid primary key default gen_random_uuid(),
  resource_id uuid not null references circle_resources on delete cascade,
  reporter_user_id integer not null references users,
  reason text not null check (reason in ('PRIVACY', 'COPYRIGHT', 'UNSAFE', 'OTHER')),
  description text not null default '',
  created_at timestamptz not null default now(),
  resolved_at timestamptz,
  resolved_by integer references users
);
create index circle_resource_reports_open on circle_resource_reports (resource_id) where resolved_at is null;

-- Downloads by members other than the author.
create table circle_resource_transfers (
  id bigint primary key generated always as identity,
  resource_id uuid not null references circle_resources on delete cascade,
  recipient_user_id integer not null references users,
  outcome text not null check (outcome in ('COMPLETED', 'INTERRUPTED', 'FAILED')),
  at timestamptz not null default now()
);
create index circle_resource_transfers_resource on circle_resource_transfers (resource_id, at);
