create table display_reminders (
  id uuid primary key default gen_random_uuid(),
  class_id uuid not null references classes on delete cascade,
  created_by integer not null references users,
  content text not null,
  created_at timestamptz not null default now(),
  scheduled_at timestamptz,
  expires_at timestamptz not null,
  retired_at timestamptz,
  version integer not null default 1
);
create index display_reminders_class on display_reminders (class_id, created_at desc);

create table display_reminder_recipients (
  reminder_id uuid not null references display_reminders on delete cascade,
  student_id uuid not null references students on delete cascade,
  position integer not null,
  received_at timestamptz,
  reply_text text,
  replied_at timestamptz,
  voice_replied_at timestamptz,
  voice_id uuid references file_objects on delete set null,
  primary key (reminder_id, student_id)
);
create index display_reminder_recipients_student on display_reminder_recipients (student_id);
