import { num } from '../core/num';
import type { Messages } from '../generated/proto/messages';

type Row = Messages['ProtoFactionKing.PlayerScoreInfo'];

const SUMS = ['ownScore', 'holyGrailScore', 'battleScore', 'collectScore', 'hunterScore', 'boxNum'] as const;

/** The points of a player, or of all players of a faction (a legion or a server), in a king war. */
export class ScoreInfo {
  groupId = 0;
  factionUid = 0;
  ownScore = 0;
  holyGrailScore = 0;
  battleScore = 0;
  collectScore = 0;
  hunterScore = 0;
  boxNum = 0;
  playerName = '';
  playerUid = 0;
  playerIcon = 0;
  awardId = 0;
  /** Time at which the current score was reached. */
  scoreTime = 0;

  constructor(row?: Row) {
    if (row) this.init(row);
  }

  init(row: Row): this {
    for (const key of ['groupId', 'factionUid', ...SUMS, 'playerName', 'awardId'] as const)
      Object.assign(this, { [key]: row[key] });
    this.playerUid = num(row.playerUid);
    this.playerIcon = row.icon;
    this.scoreTime = num(row.scoreTime);
    return this;
  }

  /** Resets the points, but not the faction and group to which they belong. */
  clearData(): void {
    for (const key of SUMS) this[key] = 0;
    this.playerUid = 0;
    this.playerName = '';
    this.scoreTime = 0;
  }

  /** Adds the points of a player to the total of his faction. */
  add(row: ScoreInfo): void {
    for (const key of SUMS) this[key] += row[key];
    this.groupId = row.groupId;
    this.scoreTime = Math.max(this.scoreTime, row.scoreTime);
  }
}
