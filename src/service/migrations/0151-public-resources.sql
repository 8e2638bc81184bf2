-- Documents for everybody. Two revisions count: the one that is worked on, and the one that the public sees.
create table public_resources (
  id uuid primary key default gen_random_uuid(),
  slug text not null generated always as ('r-' || replace(id::text, '-', '')) stored unique,
  status text not null default 'DRAFT' check (status in ('DRAFT', 'PUBLISHED', 'OFFLINE')),
  revision_id uuid,
  published_revision_id uuid,
  row_version integer not null default 1,
  created_at timestamptz not null default now()
);

create table public_resource_revisions (
  id uuid primary key default gen_random_uuid(),
  resource_id uuid not null references public_resources on delete cascade,
  revision_no integer not null default 1,
  review_state text not null default 'DRAFT'
    check (review_state in ('DRAFT', 'PENDING_REVIEW', 'REJECTED', 'APPROVED')),
  title text not null,
  category text not null default 'DAILY_CLASS',
  school_stage text not null default 'GENERAL',
  attribution text not null default '',
  summary text not null default '',
  field_summary text not null default '',
  usage_steps text not null default '',
  source_note text not null default '',
  usage_license text not null default '',
  change_note text not null default '',
  tool_template jsonb,
  tool_template_file_id uuid,
  created_by integer references users,
  submitted_by integer references users,
  reviewed_by integer references users,
  created_at timestamptz not null default now(),
  published_at timestamptz,
  unique (resource_id, revision_no)
);
alter table public_resources
  add foreign key (revision_id) references public_resource_revisions,
  add foreign key (published_revision_id) references public_resource_revisions;
create index public_resources_status on public_resources (status, created_at desc);

create table public_resource_files (
  id uuid primary key references file_objects on delete cascade,
  revision_id uuid not null references public_resource_revisions on delete cascade,
  kind text not null check (kind in ('ORIGINAL', 'PREVIEW')),
  alt text not null default '',
  created_at timestamptz not null default clock_timestamp()
);
create index public_resource_files_revision on public_resource_files (revision_id);

-- Originals on their way to signed-in teachers. Without an outcome one is still under way.
create table public_resource_deliveries (
  id bigint primary key generated always as identity,
  resource_id uuid not null references public_resources on delete cascade,
  revision_id uuid not null references public_resource_revisions on delete cascade,
  user_id integer not null references users,
  started_at timestamptz not null default now(),
  outcome text check (outcome in ('COMPLETED', 'INTERRUPTED', 'FAILED')),
  ended_at timestamptz
);
create index public_resource_deliveries_user on public_resource_deliveries (user_id, started_at desc);
create index public_resource_deliveries_started on public_resource_deliveries (started_at);

create table content_topics (
  id uuid primary key default gen_random_uuid(),
  slug text not null generated always as ('t-' || replace(id::text, '-', '')) stored unique,
  status text not null default 'DRAFT' check (status in ('DRAFT', 'PUBLISHED', 'OFFLINE')),
  draft_title text not null,
  draft_summary text not null default '',
  draft_position integer not null default 1,
  draft_resource_ids uuid[] not null default '{}',
  published_title text not null default '',
  published_summary text not null default '',
  published_position integer not null default 1,
  published_resource_ids uuid[] not null default '{}',
  edited_by integer references users,
  row_version integer not null default 1,
  created_at timestamptz not null default now()
);

-- What a teacher recommends to everybody out of her circle: one document of a resource, copied into a draft.
create table circle_recommendations (
  id uuid primary key default gen_random_uuid(),
  resource_id uuid not null unique references circle_resources on delete cascade,
  file_id uuid not null,
  public_resource_id uuid not null unique references public_resources,
  status text not null default 'READY' check (status in ('READY', 'WITHDRAWN')),
  rights_basis text not null check (rights_basis in ('ORIGINAL', 'AUTHORIZED')),
  rights_statement text not null,
  source_note text not null,
  usage_license text not null,
  attribution text not null,
  source_name text not null,
  source_bytes bigint not null,
  source_sha256 text not null,
  created_at timestamptz not null default now()
);
