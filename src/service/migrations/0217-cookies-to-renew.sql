-- The user has chosen elsewhere how long browsers keep her sign-in: this one hears of it with its next answer that can say so.
alter table sessions add column cookie_is_old boolean not null default false;
