-- A code or link stays good until a later one has really gone out: there may be several for a while.
alter table codes drop constraint codes_pkey;
alter table codes add id uuid primary key default gen_random_uuid();
create index codes_recipient on codes (recipient, purpose);

-- The allowances in which an unused code has a place.
alter table codes add counted_in text[] not null default '{}';

alter table school_invitations add link_hashes text[] not null default '{}';
update school_invitations set link_hashes = array[token_hash];
alter table school_invitations drop token_hash;
create index school_invitations_links on school_invitations using gin (link_hashes);
