-- Which user a student signs in as. That user goes with the student, whichever way the student goes.
create table student_logins (
  student_id uuid primary key references students on delete cascade,
  user_id integer not null unique references users
);
create function remove_student_user() returns trigger language plpgsql as $$
begin
  delete from sessions where user_id = old.user_id;
  delete from login_identities where user_id = old.user_id;
  delete from users where id = old.user_id;
  return null;
end $$;
create trigger student_login_removed after delete on student_logins
  for each row execute function remove_student_user();
