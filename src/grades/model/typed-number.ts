/** Chinese keyboards also type １２０. */
export const typedNumber = (text: string) => Number(text.normalize('NFKC'));
