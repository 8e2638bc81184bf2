-- Where each teacher was last: her newest public address, looked up in a database on this machine.
create table user_locations (
  user_id integer primary key references users on delete cascade,
  ip text not null,
  region_category text not null,
  -- Full names; empty when the address doesn't tell.
  province text not null,
  city text not null,
  source text not null,
  observed_at timestamptz not null
);
create index user_locations_place on user_locations (province, city);
