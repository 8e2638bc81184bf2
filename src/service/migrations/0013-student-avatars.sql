create table student_avatars (
  student_id uuid primary key references students on delete cascade,
  random_seed text,
  use_real_avatar boolean not null default false,
  photo_id uuid references file_objects on delete set null,
  version integer not null default 1
);
