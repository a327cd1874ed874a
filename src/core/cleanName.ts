/** Keeps blanks, and the signs that `cleanName` takes out, from being typed into a name. */
export const NAME_SIGNS = '^\\s,:;|_[\\]<>';

/** A typed name without the signs that separate the fields of joined texts and that begin markup. */
export function cleanName(name: string): string {
  return name.replace(/[,:;|_[\]<>]/g, '').trim();
}
