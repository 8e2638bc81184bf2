-- The staff of a school as its directory lists them. An entry is no way to sign in.
create table directory_entries (
  id uuid primary key default gen_random_uuid(),
  account_id uuid not null references accounts on delete cascade,
  display_name text not null,
  title text,
  staff_no text,
  email text,
  phone text,
  avatar_url text,
  source text not null default 'MANUAL' check (source in ('MANUAL', 'WECHAT_WORK', 'DINGTALK', 'FEISHU')),
  provider_id uuid,
  external_id text,
  linked_user_id integer references users,
  status text not null default 'ACTIVE' check (status in ('ACTIVE', 'INACTIVE', 'ARCHIVED')),
  version integer not null default 1,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  check ((provider_id is null) = (external_id is null))
);
create index directory_entries_account on directory_entries (account_id, status);
create unique index directory_entries_external on directory_entries (provider_id, external_id);
create unique index directory_entries_staff_no on directory_entries (account_id, staff_no) where status = 'ACTIVE';
create unique index directory_entries_user on directory_entries (account_id, linked_user_id) where status = 'ACTIVE';

create table directory_memberships (
  id uuid primary key default gen_random_uuid(),
  entry_id uuid not null references directory_entries on delete cascade,
  unit_id uuid not null references organization_units on delete cascade,
  is_primary boolean not null default false,
  sort_order integer not null default 0,
  status text not null default 'ACTIVE' check (status in ('ACTIVE', 'DETACHED')),
  version integer not null default 1,
  created_at timestamptz not null default now()
);
create unique index directory_memberships_once on directory_memberships (entry_id, unit_id) where status = 'ACTIVE';
create unique index directory_memberships_primary on directory_memberships (entry_id) where is_primary and status = 'ACTIVE';
create index directory_memberships_unit on directory_memberships (unit_id);

-- An invitation into a school, sent by mail. Whether a pending one has expired is judged when it is read.
create table school_invitations (
  id uuid primary key default gen_random_uuid(),
  organization_id uuid not null references organizations on delete cascade,
  email text not null,
  status text not null default 'PENDING' check (status in ('PENDING', 'ACCEPTED', 'REVOKED')),
  token_hash text not null,
  valid_days integer not null,
  expires_at timestamptz not null,
  created_by integer not null references users,
  accepted_by integer references users,
  accepted_at timestamptz,
  created_at timestamptz not null default now()
);
create unique index school_invitations_pending on school_invitations (organization_id, email) where status = 'PENDING';
create index school_invitations_token on school_invitations (token_hash);

-- Where a school's staff sign in, and where its directory comes from. The secrets are sealed.
create table sso_providers (
  id uuid primary key default gen_random_uuid(),
  account_id uuid not null references accounts on delete cascade,
  name text not null,
  protocol text not null check (protocol in ('OAUTH2', 'OIDC')),
  provider_kind text not null check (provider_kind in ('WECOM', 'DINGTALK', 'LARK', 'OIDC')),
  tenant_id text,
  agent_id text,
  issuer_url text not null,
  client_id text not null,
  client_secret text not null,
  scopes text[] not null default '{}',
  status text not null check (status in ('DRAFT', 'ACTIVE', 'DISABLED')),
  version integer not null default 1,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
create index sso_providers_account on sso_providers (account_id);

create table directory_sync_sources (
  id uuid primary key default gen_random_uuid(),
  provider_id uuid not null unique references sso_providers on delete cascade,
  schedule text not null check (schedule in ('MANUAL', 'HOURLY')),
  status text not null check (status in ('ACTIVE', 'DISABLED')),
  directory_secret text,
  last_success_at timestamptz,
  next_sync_at timestamptz,
  version integer not null default 1
);

-- One pull of the outside directory. `pulled` is all that it said; it goes when the run can no longer be applied.
create table directory_sync_runs (
  id uuid primary key default gen_random_uuid(),
  source_id uuid not null references directory_sync_sources on delete cascade,
  trigger text not null check (trigger in ('MANUAL', 'SCHEDULED')),
  status text not null check (status in ('PREVIEW_READY', 'APPLIED', 'FAILED', 'EXPIRED')),
  error_code text,
  summary jsonb not null,
  pulled jsonb,
  version integer not null default 1,
  created_at timestamptz not null default now(),
  expires_at timestamptz
);
create index directory_sync_runs_source on directory_sync_runs (source_id, created_at desc);

alter table organization_units add foreign key (provider_id) references sso_providers on delete cascade;
alter table directory_entries add foreign key (provider_id) references sso_providers on delete cascade;

-- Projects, competitions and activities of students.
create table task_collections (
  id uuid primary key default gen_random_uuid(),
  account_id uuid not null references accounts on delete cascade,
  kind text not null check (kind in ('PROJECT', 'COMPETITION', 'ACTIVITY')),
  title text not null,
  category text,
  description text,
  status text not null default 'DRAFT'
    check (status in ('DRAFT', 'PENDING_REVIEW', 'ACTIVE', 'CLOSING', 'CLOSED', 'ARCHIVED')),
  phase text not null default 'NOTICE',
  created_by integer not null references users,
  version integer not null default 1,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
create index task_collections_account on task_collections (account_id, updated_at desc);

create table task_collection_participants (
  id uuid primary key default gen_random_uuid(),
  collection_id uuid not null references task_collections on delete cascade,
  student_id uuid not null references students on delete cascade,
  role text not null default 'MEMBER',
  created_at timestamptz not null default now(),
  unique (collection_id, student_id)
);
create index task_collection_participants_student on task_collection_participants (student_id);

-- What is added to a collection: an entry of its log, a document or work, an outcome or certificate.
create table task_collection_entries (
  id uuid primary key default gen_random_uuid(),
  collection_id uuid not null references task_collections on delete cascade,
  type text not null check (type in ('RECORD', 'DOCUMENT', 'OUTCOME')),
  phase text not null,
  kind text,
  text text not null,
  status text,
  created_by integer not null references users,
  created_at timestamptz not null default now()
);
create index task_collection_entries_collection on task_collection_entries (collection_id, created_at);
