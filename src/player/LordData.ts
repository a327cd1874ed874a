import type { ComponentBasis } from '../ui/framework/ComponentBasis';

/** A page of the lord's screen. */
// eslint-disable-next-line @typescript-eslint/no-explicit-any
export interface LordPage extends ComponentBasis<any> {
  setData?(data: unknown): void;
  MoveHorseID?(mountId: number): void;
}

/** Which page belongs to which row of the table of tabs. Features add theirs. */
export class LordData {
  static readonly lordClass: { name: number; _class: new () => LordPage }[] = [];
}
