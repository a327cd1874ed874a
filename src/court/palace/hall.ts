import { ManageBasis } from '../../core/ManageBasis';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { LegionLogic } from '../../legion/LegionLogic';
import { MinisterLogic } from '../MinisterLogic';
import { PalaceData } from '../PalaceData';

/** A place in the hall. */
export interface Place {
  /** The post at the court. */
  officerID: number;
  isNpc: boolean;
  playerUid: number;
  playerName: string;
  playerHeadStr: string;
}

/** The rows of the hall: room above, the king, his ministers. */
export function courtRows(): Place[][] {
  const server = ManageBasis.CrossServerLogic.getOwnServiceID();
  const [empty] = splitList(TemplateReader.getGameConfig(Setting.EMPTY_POSTS));
  const [king, ...ministers] = [...MinisterLogic.inst.m_mapData.values()].map((post): Place => {
    const isNpc = !post.playerUID;
    const name = (server > 0 ? `[s${server}]` : '') + LegionLogic.formatLegionName(post.legionUID, 3) + post.playerName;
    return {
      officerID: post.id,
      isNpc,
      playerUid: post.playerUID,
      playerName: isNpc ? TemplateReader.getLanguageById(Text.NONE_YET) : name,
      playerHeadStr: isNpc ? empty : post.playerHeadInfo,
    };
  });
  return [[], king ? [king] : [], ministers];
}

interface Bubble {
  textEnd: number;
  end: number;
  texts: string[];
}

/** What is said in the hall: some of each row speak for a while, then nobody does. */
export class Bubbles {
  private rows: (Bubble | undefined)[] = [];

  constructor(private readonly random: () => number = Math.random) {}

  clear(): void {
    this.rows = [];
  }

  textOf(row: number, place: number, now: number): string {
    const bubble = this.rows[row];
    return bubble && bubble.textEnd > now ? (bubble.texts[place] ?? '') : '';
  }

  update(rows: readonly Place[][], now: number): void {
    const [count, shown, pause] = splitList(TemplateReader.getGameConfig(Setting.COURT_TALK)).map(Number);
    rows.forEach((places, row) => {
      if (row < 2 || (this.rows[row] && this.rows[row].end >= now)) return;
      const start = now + this.random();
      const texts = this.speak(places, count);
      this.rows[row] = { textEnd: start + shown, end: start + shown + pause, texts };
    });
  }

  /** Who has left a message is chosen twice as often, and says it. */
  private speak(places: readonly Place[], count: number): string[] {
    const texts: string[] = [];
    const messageOf = ({ playerUid }: Place) => PalaceData.inst.GraceData.mapGraceData[playerUid]?.text ?? '';
    let pool = places.flatMap((place, at) => (messageOf(place) ? [at, at] : [at]));
    const tips = TemplateReader.getGameConfig(Setting.COURT_TIPS).split('|');
    for (let i = 0; i < count && pool.length; i++) {
      const chosen = this.pick(pool);
      pool = pool.filter((at) => at !== chosen);
      texts[chosen] = messageOf(places[chosen]) || this.pick(tips);
    }
    return texts;
  }

  private pick<T>(from: readonly T[]): T {
    return from[Math.ceil(this.random() * (from.length - 1))];
  }
}
