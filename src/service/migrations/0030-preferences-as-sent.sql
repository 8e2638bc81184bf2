-- As text, a value comes back exactly as it was sent: half an emoji at a limit included, which jsonb refuses.
alter table preferences alter column value type json using value::json;
