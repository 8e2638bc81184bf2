-- When the old file of the school was archived that a row takes up again.
alter table import_rows add column file_archived_at timestamptz;
