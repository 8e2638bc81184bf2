/** Browsers read each as the dot of an address. It needs a letter behind it, as in No.1 it has none, or digits around it. */
const DOT_OF_ADDRESS = /(?<=[\p{L}\p{N}-])[.．。｡](?=\p{L})|(?<=\d)[.．。｡](?=\d)/gu;

/** A name that somebody has chosen, for a mail to others: it stays on its line, and no program makes a link of it. */
export const nameInMail = (name: string) => name.replace(/:\/\/|\s+/g, ' ').replace(DOT_OF_ADDRESS, '·');
