-- By which a teacher recognises, among several open invitations, the one whose link she sees in a chat.
alter table guardian_campaigns add column link_ending text not null default '';
