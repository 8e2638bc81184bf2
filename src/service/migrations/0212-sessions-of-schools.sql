-- A session that a school's own sign-on has opened reaches that school's account alone. Nobody knows which of the present
-- ones are such: whoever can sign in through a school does so once more.
alter table sessions add account_id uuid references accounts on delete cascade;
create index sessions_account on sessions (account_id) where account_id is not null;
update sessions set revoked_at = now()
where revoked_at is null and user_id in (select user_id from login_identities where kind like 'SSO:%');

-- The account in which a todo, or a class of a teacher's own timetable, was made; null: hers alone.
alter table personal_tasks add account_id uuid;
alter table timetable_classes add account_id uuid;

-- Who signs in through the one school that she works at, and has no account of her own, has everything from there.
create temporary table only_schools on commit drop as
  select h.user_id, h.account_id
  from home_accounts h
  where exists (select from login_identities i where i.user_id = h.user_id and i.kind like 'SSO:%')
    and not exists (select from accounts where owner_user_id = h.user_id)
    and (select count(*) from organization_members m where m.user_id = h.user_id and m.status = 'ACTIVE') = 1;
update personal_tasks t set account_id = s.account_id from only_schools s where s.user_id = t.user_id;
update timetable_classes t set account_id = s.account_id from only_schools s where s.user_id = t.owner_user_id;
insert into preferences (user_id, key, value, updated_at)
select p.user_id, p.key || '@' || s.account_id, p.value, p.updated_at
from preferences p join only_schools s on s.user_id = p.user_id
where p.key in (
  'personal.notifications.webhook', 'personal.commonComments', 'personal.seatingRules', 'personal.loginSecurity',
  'personal.followups.tags', 'personal.seatingSnapshots', 'personal.coursewareFavorites'
);
update notifications n set organization_id = a.organization_id
from only_schools s
join accounts a on a.id = s.account_id
where s.user_id = n.user_id and n.organization_id is null;
