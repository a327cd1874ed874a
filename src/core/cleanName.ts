/** A typed name without the signs that separate the fields of joined texts and that begin markup. */
export function cleanName(name: string): string {
  return name.replace(/[,:;|_[\]<>]/g, '').trim();
}
