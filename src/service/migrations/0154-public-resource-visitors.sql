-- What a teacher keeps of the public resources, with the revision that she knows.
create table public_resource_marks (
  user_id integer not null references users,
  resource_id uuid not null references public_resources on delete cascade,
  is_bookmarked boolean not null default false,
  is_following boolean not null default false,
  seen_revision_no integer not null,
  marked_at timestamptz not null default now(),
  primary key (user_id, resource_id)
);
create index public_resource_marks_followers on public_resource_marks (resource_id) where is_following;

-- What browsers do on the public pages: read one, look at a preview, want the document, are asked to sign in.
create table public_resource_visits (
  id uuid primary key,
  visitor_id uuid not null,
  kind text not null check (kind in ('DETAIL', 'PREVIEW', 'INTENT', 'AUTH_PROMPT')),
  resource_id uuid not null references public_resources on delete cascade,
  file_id uuid,
  at timestamptz not null default now(),
  -- Of a prompt: who came back signed in.
  returned_at timestamptz,
  returned_user_id integer references users
);
create index public_resource_visits_at on public_resource_visits (at);
