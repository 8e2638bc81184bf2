-- Who used a feature most is looked up in groups of accounts: what one person did lies together.
drop index usage_events_actions;
create index usage_events_actions on usage_events (event_name, user_id, at) include (result)
  where event_name <> 'page_view';
