-- The code itself stands nowhere: only its hash.
create table guardian_invites (
  id uuid primary key default gen_random_uuid(),
  account_id uuid not null references accounts,
  student_id uuid not null references students on delete cascade,
  relation text not null,
  visible_scopes text[] not null,
  code_hash text not null unique,
  status text not null default 'PENDING' check (status in ('PENDING', 'ACCEPTED', 'REVOKED')),
  invited_by integer not null references users,
  expires_at timestamptz not null,
  accepted_at timestamptz,
  accepted_by integer references users,
  accepted_link_id uuid,
  revoked_at timestamptz,
  revoked_by integer references users,
  version integer not null default 1,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
create index guardian_invites_student on guardian_invites (student_id);

create table guardian_links (
  id uuid primary key default gen_random_uuid(),
  student_id uuid not null references students on delete cascade,
  guardian_user_id integer not null references users,
  relation text not null,
  visible_scopes text[] not null,
  status text not null default 'ACTIVE' check (status in ('ACTIVE', 'REVOKED')),
  version integer not null default 1,
  created_at timestamptz not null default now()
);
create index guardian_links_student on guardian_links (student_id);
create index guardian_links_guardian on guardian_links (guardian_user_id);
create unique index guardian_links_once on guardian_links (student_id, guardian_user_id) where status = 'ACTIVE';
