import type { Page } from '../ui/framework/Page';

/** A page of the lord's screen. */
export interface LordPage extends Page {
  setData?(data: unknown): void;
  MoveHorseID?(mountId: number): void;
}

/** Which page belongs to which row of the table of tabs. Features add theirs. */
export class LordData {
  static readonly lordClass: { name: number; _class: new () => LordPage }[] = [];
}
