/** Rows that end in 00 stand for a whole ladder. A plan's condition, "fun:id", says whose stages they are. */
export const isStageOf = ({ id, functionid }: { id: number; functionid: number }, condition: string): boolean =>
  id % 100 !== 0 && functionid === Number(condition.split(':')[1]);
