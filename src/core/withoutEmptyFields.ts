/** The fields that are not 0, '' or missing. In records of changes, the server leaves out what has not changed. */
export const withoutEmptyFields = <Fields extends object>(fields: Fields): Partial<Fields> =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value)) as Partial<Fields>;
