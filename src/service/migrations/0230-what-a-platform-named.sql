-- What the platform named when it refused a directory, as the address that it saw.
alter table directory_sync_runs add column error_detail text;
