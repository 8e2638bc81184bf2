-- One row for each user who entered somebody's invitation code.
create table referrals (
  id uuid primary key default gen_random_uuid(),
  referee_user_id integer not null unique references users,
  inviter_user_id integer not null references users,
  created_at timestamptz not null default now(),
  bound_at timestamptz,
  first_paid_at timestamptz,
  reward_days integer not null,
  -- When the inviter collected the reward; the referee has it with the binding.
  collected_at timestamptz,
  check (referee_user_id <> inviter_user_id)
);
create index referrals_inviter on referrals (inviter_user_id);
