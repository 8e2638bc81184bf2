create table growth_rules (
  id uuid primary key default gen_random_uuid(),
  class_id uuid not null references classes on delete cascade,
  code text not null,
  name text not null,
  growth_value_delta integer not null,
  bean_delta integer not null,
  dimension_key text not null,
  category text not null,
  tone text not null default 'PRAISE',
  summary_term text,
  icon text,
  status text not null default 'ACTIVE',
  revision integer not null default 1,
  version integer not null default 1,
  created_at timestamptz not null default now()
);
create unique index growth_rules_code on growth_rules (class_id, lower(code)) where status = 'ACTIVE';

-- Balances are sums of these rows. None is ever changed: what was wrong is undone by a further one.
create table growth_ledger (
  id uuid primary key default gen_random_uuid(),
  batch_id uuid not null,
  class_id uuid not null references classes on delete cascade,
  student_id uuid not null references students on delete cascade,
  rule_id uuid,
  rule_name text not null,
  dimension_key text,
  type text not null default 'EVALUATION',
  target_mode text not null default 'INDIVIDUAL',
  target_reference text,
  growth_value_delta integer not null,
  bean_delta integer not null,
  reason text,
  reversal_of_id uuid references growth_ledger on delete cascade,
  created_by integer,
  occurred_at timestamptz not null default now(),
  created_at timestamptz not null default now()
);
create unique index growth_ledger_reversal on growth_ledger (reversal_of_id) where reversal_of_id is not null;
create index growth_ledger_balance on growth_ledger (class_id, student_id, occurred_at) include (growth_value_delta, bean_delta);

create function refuse_ledger_change() returns trigger language plpgsql as $$
begin
  raise exception 'a ledger entry never changes';
end $$;
create trigger growth_ledger_stays before update on growth_ledger for each row execute function refuse_ledger_change();

create table class_rewards (
  id uuid primary key default gen_random_uuid(),
  class_id uuid not null references classes on delete cascade,
  name text not null,
  description text,
  bean_cost integer not null check (bean_cost > 0),
  stock integer not null check (stock >= 0),
  status text not null default 'ACTIVE',
  kind text not null default 'GENERIC',
  version integer not null default 1,
  sequence integer not null generated always as identity,
  created_at timestamptz not null default now()
);
create index class_rewards_class on class_rewards (class_id);

create table redemptions (
  id uuid primary key default gen_random_uuid(),
  class_id uuid not null references classes on delete cascade,
  student_id uuid not null references students on delete cascade,
  reward_id uuid not null references class_rewards on delete cascade,
  reward_name text not null,
  bean_cost integer not null,
  status text not null default 'COMPLETED',
  version integer not null default 1,
  redeemed_by integer,
  redeemed_at timestamptz not null default now(),
  cancelled_at timestamptz
);
create index redemptions_class on redemptions (class_id, redeemed_at desc);
create index redemptions_student on redemptions (student_id, class_id) include (bean_cost) where status = 'COMPLETED';

create table reward_schemes (
  id uuid primary key default gen_random_uuid(),
  account_id uuid not null references accounts on delete cascade,
  user_id integer not null references users on delete cascade,
  name text not null,
  items jsonb not null,
  version integer not null default 1,
  created_at timestamptz not null default now()
);
create index reward_schemes_owner on reward_schemes (account_id, user_id);

create table pet_profiles (
  id uuid primary key default gen_random_uuid(),
  class_id uuid not null references classes on delete cascade,
  student_id uuid not null references students on delete cascade,
  species_key text not null,
  nickname text,
  version integer not null default 1,
  updated_at timestamptz not null default now(),
  unique (class_id, student_id)
);

create table pet_cards (
  id uuid primary key default gen_random_uuid(),
  class_id uuid not null references classes on delete cascade,
  student_id uuid not null references students on delete cascade,
  redemption_id uuid not null references redemptions on delete cascade,
  kind text not null,
  status text not null default 'ISSUED',
  version integer not null default 1,
  created_at timestamptz not null default now()
);
create index pet_cards_class on pet_cards (class_id);

create table pet_requests (
  id uuid primary key default gen_random_uuid(),
  class_id uuid not null references classes on delete cascade,
  student_id uuid not null references students on delete cascade,
  card_id uuid not null references pet_cards on delete cascade,
  kind text not null,
  proposed_nickname text,
  proposed_species_key text,
  status text not null default 'PENDING',
  review_reason text,
  version integer not null default 1,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
create index pet_requests_class on pet_requests (class_id);
create unique index pet_requests_pending on pet_requests (card_id) where status = 'PENDING';

create table hush_sessions (
  id uuid primary key default gen_random_uuid(),
  class_id uuid not null references classes on delete cascade,
  duration_minutes integer not null,
  wood_reward integer not null,
  status text not null default 'RUNNING',
  version integer not null default 1,
  started_by integer,
  started_at timestamptz not null default now(),
  completed_at timestamptz
);
create index hush_sessions_class on hush_sessions (class_id);
