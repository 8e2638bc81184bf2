-- When the data of a deleted account goes; empty again once it has gone.
alter table users add column purge_after timestamptz;
create index users_purge on users (purge_after) where purge_after is not null;

-- All that is in an account goes with it.
do $$
declare link record;
begin
  for link in
    select conrelid::regclass as child, conname, pg_get_constraintdef(oid) as definition
    from pg_constraint where contype = 'f' and confrelid = 'accounts'::regclass and confdeltype = 'a'
  loop
    execute format('alter table %s drop constraint %I, add constraint %2$I %3$s on delete cascade',
      link.child, link.conname, link.definition);
  end loop;
end $$;
