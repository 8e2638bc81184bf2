-- Of two computers that change one list of settings at the same moment, the second one begins again from what the first one made.
alter table preferences add column version integer not null default 1;
