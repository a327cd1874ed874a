type Part<T> = T extends (...args: any[]) => unknown
  ? T
  : T extends object
    ? { [Field in keyof T]?: Part<T[Field]> }
    : T;

/**
 * Returns a stand-in that has only the fields which the code under test uses. The compiler checks their names and types.
 */
export const partOf = <T>(fields: NoInfer<Part<T>>): T => fields as T;
