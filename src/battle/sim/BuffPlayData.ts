import type { BattleBuffData } from './BattleBuffData';

export interface BuffPlayProp {
  /** Change of hit points: positive for healing, negative for damage. */
  hp?: number;
  /** Damage that a shield has absorbed. */
  protect?: number;
  nodmg?: number;
  prop?: number;
}

/** An event of a buff for the presentation: added, removed or taking effect. */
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
