import type { BattleBuffData } from './BattleBuffData';

export interface BuffPlayProp {
  /** Above 0 a heal, below 0 damage. */
  hp?: number;
  /** What a shield took. */
  protect?: number;
  nodmg?: number;
  prop?: number;
}

/** What happened to a buff, for the presentation. */
export class BuffPlayData {
  constructor(
    readonly index: string,
    readonly action: number,
    readonly buff: BattleBuffData,
    readonly prop?: BuffPlayProp,
  ) {}

  static create(index: string, action: number, buff: BattleBuffData, prop?: BuffPlayProp): BuffPlayData {
    return new BuffPlayData(index, action, buff, prop);
  }
}
