/** Characters that separate the fields of joined texts or begin markup. */
const SEPARATORS = ',:;|_[\\]<>';

/** Restriction for input fields of names: no blanks and no separators. */
export const NAME_RESTRICT = `^\\s${SEPARATORS}`;

/** Removes the separators from a typed name. */
export function cleanName(name: string): string {
  return name.replace(new RegExp(`[${SEPARATORS}]`, 'g'), '').trim();
}
