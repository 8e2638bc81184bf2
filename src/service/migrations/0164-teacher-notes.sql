-- What operators write about teachers. Upper and lower case make no other tag.
create table teacher_tags (
  id uuid primary key default gen_random_uuid(),
  name text not null
);
create unique index teacher_tags_name on teacher_tags (lower(name));

create table teacher_tag_marks (
  user_id integer not null references users on delete cascade,
  tag_id uuid not null references teacher_tags on delete cascade,
  marked_at timestamptz not null default clock_timestamp(),
  primary key (user_id, tag_id)
);
create index teacher_tag_marks_tag on teacher_tag_marks (tag_id, user_id);

create table teacher_notes (
  id uuid primary key default gen_random_uuid(),
  user_id integer not null references users on delete cascade,
  author_id integer not null references users,
  note text not null,
  created_at timestamptz not null default now()
);
create index teacher_notes_user on teacher_notes (user_id, created_at desc);

-- Whether an operator's look at a whole contact has been noted today.
create index audit_events_contacts on audit_events (user_id, target, at) where action = 'platform.users.contact';

create index referrals_created_at on referrals (created_at);
create index referrals_bound_at on referrals (bound_at);
