import type { Page } from '../ui/framework/Page';

/** A page of the window `Bag`. */
export interface LordPage extends Page {
  setData?(data: unknown): void;
  MoveHorseID?(mountId: number): void;
}

/** The pages of the window `Bag`, by the id of their row in the table Lord. Features add their own pages. */
export class LordData {
  static readonly lordClass: { name: number; _class: new () => LordPage }[] = [];
}
