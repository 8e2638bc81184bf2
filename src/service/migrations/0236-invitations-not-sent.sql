-- Whether the mail server has taken the last mail with a link. Until now each mail counted as sent.
alter table school_invitations add email_sent boolean not null default true;
alter table school_invitations alter email_sent set default false;
