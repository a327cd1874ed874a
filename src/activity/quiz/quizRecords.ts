import type { Messages } from '../../generated/proto/messages';
import { num } from '../../core/num';

/** A player in the arena. */
export class QA_PlayerInfo {
  playerUid = 0;
  name = '';
  /** Id of the hero that is drawn for the player. */
  defId = 0;
  /** Position in fractions of the arena, measured from its center. */
  x = 0;
  y = 0;

  init({ playerUid, name, defId, pos }: Messages['ProtoQuest.QuestPlayerInfo']): this {
    this.playerUid = num(playerUid);
    this.name = name;
    this.defId = defId;
    return this.moveTo(pos);
  }

  moveTo(pos: string): this {
    [this.x, this.y] = pos.split(',').map(Number);
    return this;
  }
}

/** A player in the ranking. */
export class QA_RankInfo {
  playerUid = 0;
  name = '';
  /** Id of the portrait. */
  defId = 0;
  point = 0;
  /** Id of the legion. */
  factionId = 0;

  init({ playerUid, name, defId, point, factionId }: Messages['ProtoQuest.QuestRankInfo']): this {
    return Object.assign(this, { playerUid: num(playerUid), name, defId, point, factionId });
  }
}

/** Number of the right answer. Wrong answers have the numbers from 1. */
export const RIGHT_ANSWER = 0;

/** The current question. Once its time is over, it includes the answer. */
export class QA_QuestInfo {
  /** Time at which the question was asked, followed by the time at which the answer was shown. */
  qdt: number[] = [];
  id = 0;
  /** Number of the question, from 1. */
  index = 0;
  /** Number of the answer in each quadrant, see `RIGHT_ANSWER`. */
  answers: number[] = [];

  init({ qdt, id, index, answers }: Messages['ProtoQuest.QuestInfo']): this {
    return Object.assign(this, { qdt: qdt.map(num), id, index, answers });
  }
}

/** Parses the final ranking, "head,name,points,legion,player;…". Only names may contain commas. */
export function readRankLog(log: string): QA_RankInfo[] {
  return log
    .split(';')
    .filter(Boolean)
    .map((entry) => {
      const fields = entry.split(',');
      const [point, factionId, playerUid] = fields.splice(-3).map(Number);
      const defId = Number(fields.shift());
      return Object.assign(new QA_RankInfo(), { defId, name: fields.join(','), point, factionId, playerUid });
    });
}
