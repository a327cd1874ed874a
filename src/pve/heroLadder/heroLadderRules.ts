/**
 * Whether a row is a stage of a ladder. Rows whose id ends in 00 describe a whole ladder. `condition` is "fun:id", with
 * the function id of the ladder's rows.
 */
export const isStageOf = ({ id, functionid }: { id: number; functionid: number }, condition: string): boolean =>
  id % 100 !== 0 && functionid === Number(condition.split(':')[1]);
