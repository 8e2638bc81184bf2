-- The six digits that were sent last for one purpose to one phone number or address.
create table codes (
  purpose text not null,
  recipient text not null,
  code_hash text not null,
  sent_at timestamptz not null default now(),
  expires_at timestamptz not null,
  tries integer not null default 0,
  used_at timestamptz,
  primary key (purpose, recipient)
);
