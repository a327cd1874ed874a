/**
 * The name `start` + `number`, such as "btn_3", for a number that is computed. The compiler cannot check such a name: it
 * treats it as the one with the number 1. Loops over known numbers need no such help if their list is `as const`.
 */
export const numberedName = <Start extends string>(start: Start, number: number) => `${start}${number}` as `${Start}1`;
