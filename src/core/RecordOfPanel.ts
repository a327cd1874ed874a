/** The record of each panel that has one of its own: each register.ts declares those of its panels. `openPanel` checks fields by it. */
export interface RecordOfPanel {}
