import type { Messages } from '../../generated/proto/messages';
import { num } from '../../core/num';

/** Somebody who stands in the arena. */
export class QA_PlayerInfo {
  playerUid = 0;
  name = '';
  /** The hero that is drawn for him. */
  defId = 0;
  /** Fractions of the arena, from its middle. */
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

export class QA_RankInfo {
  playerUid = 0;
  name = '';
  /** A head. */
  defId = 0;
  point = 0;
  /** The legion. */
  factionId = 0;

  init({ playerUid, name, defId, point, factionId }: Messages['ProtoQuest.QuestRankInfo']): this {
    return Object.assign(this, { playerUid: num(playerUid), name, defId, point, factionId });
  }
}

/** The question that is asked, and once its time is over the answer. */
export class QA_QuestInfo {
  /** When it was asked, and when its answer was shown. */
  qdt: number[] = [];
  id = 0;
  /** From 1. */
  index = 0;
  /** By quadrant: 0 is right, others are the number of a wrong answer. */
  answers: number[] = [];

  init({ qdt, id, index, answers }: Messages['ProtoQuest.QuestInfo']): this {
    return Object.assign(this, { qdt: qdt.map(num), id, index, answers });
  }
}

/** "head,name,points,legion,player": a name may hold commas, the others do not. */
export function readRankLog(log: string): QA_RankInfo[] {
  return log
    .split(';')
    .filter(Boolean)
    .map((entry) => {
      const parts = entry.split(',');
      const [point, factionId, playerUid] = parts.splice(-3).map(Number);
      const defId = Number(parts.shift());
      return Object.assign(new QA_RankInfo(), { defId, name: parts.join(','), point, factionId, playerUid });
    });
}
