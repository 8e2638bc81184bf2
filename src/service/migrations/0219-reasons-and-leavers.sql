-- Why a public document was returned to its editors, and why it was taken offline.
alter table public_resource_revisions add column review_reason text not null default '';
alter table public_resources add column offline_reason text not null default '';

-- What somebody began in a circle waits for her some time after she has left.
alter table organization_members add column left_at timestamptz;
update organization_members set left_at = now() where status = 'LEFT';

-- The platform's figures leave out who has deleted her account.
create index users_deleted on users (id) where status = 'DELETED';
