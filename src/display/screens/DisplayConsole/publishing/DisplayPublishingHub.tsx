/** What a teacher can publish to the displays; it has classes and data of its own. */
export function DisplayPublishingHub() {
  return null;
}
