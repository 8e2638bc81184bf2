-- Files whose row is gone, until the clean-up has removed their bytes: whatever deletes a row, its id is noted here.
create table deleted_files (id uuid primary key);

create function note_deleted_files() returns trigger language plpgsql as $$
begin
  insert into deleted_files (id) select id from deleted on conflict do nothing;
  return null;
end $$;
create trigger file_objects_note_deleted after delete on file_objects
  referencing old table as deleted for each statement execute function note_deleted_files();
