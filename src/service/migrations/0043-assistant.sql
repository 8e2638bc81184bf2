-- How often each user asked the language model on the last day of use.
create table model_requests (
  user_id integer primary key references users,
  day date not null,
  requests integer not null
);
