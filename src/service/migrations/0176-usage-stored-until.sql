-- Until when a day is counted that is not over yet.
alter table usage_stored_days add column until timestamptz;
