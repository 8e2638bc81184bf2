-- A school in which nobody else was ends with its last teacher: who that was, once she has deleted her account.
alter table organizations add column closed_with_user_id integer references users;
create index organizations_closed_with on organizations (closed_with_user_id) where closed_with_user_id is not null;
