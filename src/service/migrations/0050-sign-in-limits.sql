-- What may happen only so often, as wrong passwords from one address, and how often it has since the time began.
create table allowances (
  name text primary key,
  taken integer not null,
  until timestamptz not null
);
create index allowances_until on allowances (until);

-- Each browser that asks for a code has one of its own: nobody spends the tries of another.
alter table codes add asker text not null default '';
alter table codes alter asker drop default;
alter table codes drop constraint codes_pkey, add primary key (purpose, recipient, asker);

-- The browser that has signed in, so that it is known again.
alter table sessions add browser text;
