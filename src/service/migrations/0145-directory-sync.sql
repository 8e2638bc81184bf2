-- One pull of a source at a time; a service that dies holds it up for a few minutes.
alter table directory_sync_sources add column pulling_until timestamptz;

-- What an administrator was shown: it is applied as long as nothing else has come of it.
alter table directory_sync_runs
  add column changes_hash text,
  add column confirmation_required boolean not null default false,
  -- json keeps the order in which it was written: the same directory makes the same changes.
  alter column pulled type json;
