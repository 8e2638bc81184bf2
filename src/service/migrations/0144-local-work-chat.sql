-- What the stand-in for enterprise platforms holds on this machine, for each school that signs in there.
create table local_work_chats (
  issuer text primary key,
  departments text not null,
  members text not null
);
