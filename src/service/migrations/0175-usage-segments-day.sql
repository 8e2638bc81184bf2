-- Some of the accounts on some of the days are found without reading the others.
drop index usage_segments_day;
create index usage_segments_day on usage_segments (day, user_id);
