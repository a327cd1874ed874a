import { num } from '../../core/num';

interface DamageRow {
  playerUid: bigint | number;
  icon: string;
  factionUid: bigint | number;
  name: string;
  damage: bigint | number;
  headFrame: string | number;
  battleHero: string;
  battleTime: bigint | number;
  rank: number;
}

/** The damage of a player in an event. */
export class ComRanking1Data {
  playerUid = 0;
  icon = '';
  factionUid = 0;
  name = '';
  damage = 0;
  headFrame = '';
  /** Hero ids joined by ",". */
  battleHero = '';
  battleTime = 0;
  /** The first rank is 1. */
  rank = 0;

  /** Takes over a row that the server has sent. */
  setRankingInfo(row: DamageRow): this {
    this.playerUid = num(row.playerUid);
    this.icon = row.icon;
    this.factionUid = num(row.factionUid);
    this.name = row.name;
    this.damage = num(row.damage);
    this.headFrame = String(row.headFrame);
    // The server may send a "," after the last hero.
    this.battleHero = row.battleHero.replace(/,$/, '');
    this.battleTime = num(row.battleTime);
    this.rank = row.rank;
    return this;
  }
}
