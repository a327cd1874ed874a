import { ManageBasis } from '../../core/ManageBasis';
import { num } from '../../core/num';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { LegionLogic } from '../../legion/LegionLogic';
import { LegionNameForm } from '../../legion/legionNames';
import { CityData } from '../../worldmap/CityData';
import { rankIconOf } from '../../worldmap/offices/officeRules';
import { postsOf } from '../../worldmap/seatRules';
import { MinisterLogic } from '../MinisterLogic';
import { PalaceData } from '../PalaceData';

/** A person's place in the hall. */
export interface Place {
  /** Id of the post at court, or the number of a city officer's seat. */
  officerID: number;
  /** Id of the city; 0 or missing for posts at court. */
  cityId?: number;
  /** Title of a city officer; `officerIcon` is the picture of his rank. */
  officerName?: string;
  officerIcon?: string;
  isNpc: boolean;
  playerUid: number;
  playerName: string;
  playerHeadStr: string;
}

const PLACES_PER_ROW = 5;

/** Whether this is a post at court without a holder. Vacant posts in cities are filled by computer players instead. */
export const isVacant = ({ isNpc, cityId }: Place): boolean => isNpc && !cityId;

/** The officers of all cities, the highest posts first. Ministers are left out: they are in their own row. */
function cityOfficers(): Place[] {
  const cells = CityData.inst.CitySimpleInfos.flatMap(({ cityId, units }) => {
    const city = TemplateReader.getTemplateById(TemplateReader.CITY, cityId);
    return postsOf(city).flatMap((post, index): Place[] => {
      const seat = units[index];
      if (!seat || (seat.fake !== 1 && MinisterLogic.inst.getMinisterDataByPlayerUID(num(seat.playerUid)))) return [];
      return [
        {
          officerID: post % 100,
          cityId,
          officerName: `${city?.name ?? ''} ${TemplateReader.getTemplateById(TemplateReader.CITYOFFICER, post)?.name ?? ''}`,
          officerIcon: rankIconOf(seat.iconStr),
          isNpc: seat.fake === 1,
          playerUid: num(seat.playerUid),
          playerName: seat.name,
          playerHeadStr: seat.iconStr,
        },
      ];
    });
  });
  return cells.sort((a, b) => a.officerID - b.officerID || Number(a.isNpc) - Number(b.isNpc) || a.cityId! - b.cityId!);
}

/** The rows of the hall: empty space, the king, his ministers, then the city officers. */
export function courtRows(): Place[][] {
  const server = ManageBasis.CrossServerLogic.getOwnServiceID();
  const [empty] = splitList(TemplateReader.getGameConfig(Setting.EMPTY_POSTS));
  const [king, ...ministers] = [...MinisterLogic.inst.m_mapData.values()].map((post): Place => {
    const isNpc = !post.playerUID;
    const name =
      (server > 0 ? `[s${server}]` : '') +
      LegionLogic.formatLegionName(post.legionUID, LegionNameForm.ONLY_TAG) +
      post.playerName;
    return {
      officerID: post.id,
      isNpc,
      playerUid: post.playerUID,
      playerName: isNpc ? TemplateReader.getLanguageById(Text.NONE_YET) : name,
      playerHeadStr: isNpc ? empty : post.playerHeadInfo,
    };
  });
  const officers = cityOfficers();
  const rows = Array.from({ length: Math.ceil(officers.length / PLACES_PER_ROW) }, (_, row) =>
    officers.slice(row * PLACES_PER_ROW, (row + 1) * PLACES_PER_ROW),
  );
  return [[], king ? [king] : [], ministers, ...rows];
}

interface Bubble {
  textEnd: number;
  end: number;
  texts: string[];
}

/** Speech bubbles in the hall. In each row some people speak for a few seconds, followed by a pause. */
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
      const texts = this.chooseTexts(places, count);
      this.rows[row] = { textEnd: start + shown, end: start + shown + pause, texts };
    });
  }

  /**
   * Chooses who speaks. A person who has written to the king is twice as likely to be chosen, and his bubble shows that
   * message.
   */
  private chooseTexts(places: readonly Place[], count: number): string[] {
    const texts: string[] = [];
    const messageOf = ({ playerUid }: Place) => PalaceData.inst.GraceData.mapGraceData[playerUid]?.text ?? '';
    let pool = places.flatMap((place, at) => (isVacant(place) ? [] : messageOf(place) ? [at, at] : [at]));
    const tips = TemplateReader.getGameConfig(Setting.COURT_TIPS).split('|');
    for (let i = 0; i < count && pool.length; i++) {
      const chosen = this.randomOf(pool);
      pool = pool.filter((at) => at !== chosen);
      texts[chosen] = messageOf(places[chosen]) || this.randomOf(tips);
    }
    return texts;
  }

  private randomOf<T>(from: readonly T[]): T {
    return from[Math.ceil(this.random() * (from.length - 1))];
  }
}
