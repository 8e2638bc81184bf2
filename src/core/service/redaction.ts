const HIDDEN = '[已隐去]';

// Strangers send these texts: each pattern begins where it can fail at once, or a long word would take a second.
const CONTACTS = [
  /(?<![\w.+-])[\w.+-]+@[\w-]+(\.[\w-]+)+/g,
  /(?<!\d)\d{17}[\dXx](?!\d)/g, // identity cards
  /(?<!\d)(?:(?:00)?86)?1[3-9]\d(?:[ -]?\d{4}){2}(?!\d)/g, // phone numbers
];
const PRIVATE = [
  /[?#](?<=https?:\/\/[^\s?#]*.)[^\s)'"]*/g, // query strings carry tokens
  ...CONTACTS,
  /(?<![\w-])(?=[\w-]*\d)(?=[\w-]*[A-Za-z])[\w-]{32,}(?![\w-])/g, // tokens
  // A name in an error's text stands in quotes or beside its title.
  /(?<=["'“‘「《])[\p{Script=Han}·]{2,4}(?=["'”’」》])/gu,
  /[\p{Script=Han}·]{2,4}(?=(同学|老师|家长))/gu,
];

const hide = (text: string, patterns: RegExp[]) =>
  patterns.reduce((result, pattern) => result.replace(pattern, HIDDEN), text);

/** An error's text without names, numbers and tokens of people. */
export const redact = (text: string) => hide(text, PRIVATE);

/** Without the phone numbers and addresses that people write into their names. */
export const hideContacts = (text: string) => hide(text, CONTACTS);
