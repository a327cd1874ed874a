/** They separate the fields of joined texts, and begin markup. */
const SEPARATORS = ',:;|_[\\]<>';

/** For the field that a name is typed into: neither blanks nor separators. */
export const NAME_RESTRICT = `^\\s${SEPARATORS}`;

/** A typed name without separators. */
export function cleanName(name: string): string {
  return name.replace(new RegExp(`[${SEPARATORS}]`, 'g'), '').trim();
}
