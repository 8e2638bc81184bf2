-- One invitation for all parents of a class. Of the three ways in only hashes are kept.
create table guardian_campaigns (
  id uuid primary key default gen_random_uuid(),
  class_id uuid not null references classes on delete cascade,
  visible_scopes text[] not null,
  token_hash text not null unique,
  passcode_hash text not null,
  class_code_hash text not null,
  status text not null default 'ACTIVE' check (status in ('ACTIVE', 'REVOKED')),
  created_by integer not null references users,
  expires_at timestamptz not null,
  version integer not null default 1,
  created_at timestamptz not null default now()
);
create index guardian_campaigns_class on guardian_campaigns (class_id, created_at desc);
-- Short codes are drawn again when another class has them.
create unique index guardian_campaigns_passcode on guardian_campaigns (passcode_hash) where status = 'ACTIVE';
create unique index guardian_campaigns_class_code on guardian_campaigns (class_code_hash) where status = 'ACTIVE';

create table guardian_claims (
  id uuid primary key default gen_random_uuid(),
  campaign_id uuid not null references guardian_campaigns on delete cascade,
  guardian_user_id integer not null references users,
  relation text not null,
  student_name_hint text not null,
  status text not null default 'PENDING' check (status in ('PENDING', 'APPROVED', 'REJECTED', 'CANCELLED')),
  -- For whom it was approved.
  student_id uuid references students on delete cascade,
  reviewed_by integer references users,
  reviewed_at timestamptz,
  version integer not null default 1,
  created_at timestamptz not null default now()
);
create index guardian_claims_student on guardian_claims (student_id);
-- A parent who presses twice asks once.
create unique index guardian_claims_once on guardian_claims (campaign_id, guardian_user_id, student_name_hint)
  where status = 'PENDING';
