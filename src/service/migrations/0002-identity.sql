create table users (
  id integer generated always as identity primary key,
  public_id uuid not null unique default gen_random_uuid(),
  public_code text not null unique,
  invite_code text unique,
  kind text not null default 'TEACHER' check (kind in ('TEACHER', 'STUDENT', 'GUARDIAN')),
  status text not null default 'ACTIVE' check (status in ('ACTIVE', 'DELETED')),
  display_name text not null,
  avatar_url text,
  gender text,
  default_subject text,
  profile_version integer not null default 1,
  password_hash text,
  must_change_password boolean not null default false,
  registration_method text not null check (registration_method in ('EMAIL', 'PHONE', 'WECHAT', 'SSO', 'OTHER')),
  created_at timestamptz not null default now(),
  deleted_at timestamptz
);
create index users_created_at on users (created_at);

-- Every way in. A subject signs in one user; a user has one of each kind.
create table login_identities (
  id uuid primary key default gen_random_uuid(),
  user_id integer not null references users,
  kind text not null,
  subject text not null,
  created_at timestamptz not null default now(),
  unique (kind, subject),
  unique (user_id, kind)
);

create table sessions (
  id uuid primary key default gen_random_uuid(),
  token_hash text not null unique,
  user_id integer not null references users,
  device_name text not null,
  ip text,
  created_at timestamptz not null default now(),
  last_seen_at timestamptz not null default now(),
  expires_at timestamptz not null,
  auto_logout_minutes integer,
  revoked_at timestamptz
);
create index sessions_user on sessions (user_id);

create table organizations (
  id uuid primary key default gen_random_uuid(),
  kind text not null check (kind in ('SCHOOL', 'CIRCLE')),
  name text not null,
  slug text unique,
  province text,
  city text,
  district text,
  school_name text,
  creator_user_id integer references users,
  status text not null default 'ACTIVE',
  created_at timestamptz not null default now()
);

create table organization_members (
  id uuid primary key default gen_random_uuid(),
  organization_id uuid not null references organizations,
  user_id integer not null references users,
  role_codes text[] not null default '{organization_teacher}',
  status text not null check (status in ('ACTIVE', 'APPLIED', 'REJECTED', 'LEFT')),
  joined_at timestamptz,
  created_at timestamptz not null default now(),
  unique (organization_id, user_id)
);
create index organization_members_user on organization_members (user_id);

-- The owner of all business data: a teacher's own space, or a school's. Its name is that of the teacher or school.
create table accounts (
  id uuid primary key default gen_random_uuid(),
  kind text not null check (kind in ('PERSONAL', 'ORGANIZATION')),
  owner_user_id integer unique references users,
  organization_id uuid unique references organizations,
  time_zone text not null default 'Asia/Shanghai',
  created_at timestamptz not null default now(),
  check ((kind = 'PERSONAL') = (owner_user_id is not null)),
  check ((kind = 'ORGANIZATION') = (organization_id is not null))
);

create table academic_years (
  id uuid primary key default gen_random_uuid(),
  account_id uuid not null references accounts,
  code text not null,
  name text not null,
  starts_on date not null,
  ends_on date not null,
  unique (account_id, code)
);

create table terms (
  id uuid primary key default gen_random_uuid(),
  account_id uuid not null references accounts,
  academic_year_id uuid not null references academic_years,
  code text not null,
  name text not null,
  sequence integer not null,
  starts_on date not null,
  ends_on date not null,
  unique (academic_year_id, sequence)
);
create index terms_account on terms (account_id);

create table grade_levels (
  id uuid primary key default gen_random_uuid(),
  account_id uuid not null references accounts,
  code text not null,
  name text not null,
  sequence integer not null,
  status text not null default 'ACTIVE',
  unique (account_id, code)
);

create table subjects (
  id uuid primary key default gen_random_uuid(),
  account_id uuid not null references accounts,
  code text not null,
  name text not null,
  short_name text,
  sequence integer not null default 0,
  status text not null default 'ACTIVE',
  version integer not null default 1,
  unique (account_id, code)
);

create table teacher_profiles (
  id uuid primary key default gen_random_uuid(),
  account_id uuid not null references accounts,
  principal_id integer not null references users,
  staff_no text,
  display_name text not null,
  status text not null default 'ACTIVE',
  version integer not null default 1,
  unique (account_id, principal_id)
);

-- Who may enter the operators' console.
create table console_members (
  user_id integer primary key references users,
  role text not null check (role in ('admin', 'operator', 'viewer')),
  status text not null default 'active',
  created_at timestamptz not null default now()
);
