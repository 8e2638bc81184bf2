-- One row for each user with a space; it is locked while an upload is weighed against what is left.
create table courseware_spaces (
  user_id integer primary key references users,
  month text not null,
  uploaded_bytes bigint not null
);

create table courseware_files (
  id uuid primary key references file_objects on delete cascade,
  user_id integer not null references users,
  mime_type text not null,
  -- Something that only a browser knows refers to the file.
  keep boolean not null,
  expires_at timestamptz not null
);
create index courseware_files_user on courseware_files (user_id);
create index courseware_files_expires_at on courseware_files (expires_at);

create table courseware_messages (
  id uuid primary key default gen_random_uuid(),
  user_id integer not null references users,
  content text not null,
  created_at timestamptz not null default now(),
  expires_at timestamptz not null
);
create index courseware_messages_user on courseware_messages (user_id);
create index courseware_messages_expires_at on courseware_messages (expires_at);
