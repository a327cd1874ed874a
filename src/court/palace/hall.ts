import { ManageBasis } from '../../core/ManageBasis';
import { num } from '../../core/num';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { LegionLogic } from '../../legion/LegionLogic';
import { LegionNameForm } from '../../legion/legionNames';
import { rankIconOf } from '../../worldmap/offices/officerRank';
import { MinisterLogic } from '../MinisterLogic';
import { type CityHolder, cityHolders, isComputerPlayer } from './cityHolders';

// The hall of the palace, where the court stands in rows: the king, his ministers and the city officers. `courtRows` says
// who stands where.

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
/** Index of the first row below the king. */
export const MINISTERS_ROW = 2;

/** Whether this is a post at court without a holder. Vacant posts in cities are filled by computer players instead. */
export const isVacant = ({ isNpc, cityId }: Place): boolean => isNpc && !cityId;

/** The place of a city officer. `post` is the id of his post. */
function cityPlace(cityId: number, post: number, holder: CityHolder): Place {
  const city = TemplateReader.getTemplateById(TemplateReader.CITY, cityId);
  const title = TemplateReader.getTemplateById(TemplateReader.CITYOFFICER, post)?.name ?? '';
  // The last two digits of the post's id are its number within the city.
  const postNumber = post % 100;
  return {
    officerID: postNumber,
    cityId,
    officerName: `${city?.name ?? ''} ${title}`,
    officerIcon: rankIconOf(holder.iconStr),
    isNpc: isComputerPlayer(holder),
    playerUid: num(holder.playerUid),
    playerName: holder.name,
    playerHeadStr: holder.iconStr,
  };
}

/**
 * The officers of all cities, the highest posts first, and players before computer players. Ministers are left out:
 * they are in their own row.
 */
function cityOfficers(): Place[] {
  const officers = cityHolders().map(({ cityId, post, holder }) => cityPlace(cityId, post, holder));
  return officers.sort(
    (a, b) => a.officerID - b.officerID || Number(a.isNpc) - Number(b.isNpc) || a.cityId! - b.cityId!,
  );
}

/** The rows of the hall: empty space, the king, his ministers, then the city officers. */
export function courtRows(): Place[][] {
  const [king, ...ministers] = courtPlaces();
  const officers = cityOfficers();
  const officerRows = Array.from({ length: Math.ceil(officers.length / PLACES_PER_ROW) }, (_, row) =>
    officers.slice(row * PLACES_PER_ROW, (row + 1) * PLACES_PER_ROW),
  );
  return [[], king ? [king] : [], ministers, ...officerRows];
}

/** The places of the king and his ministers. A vacant post shows a portrait from the settings. */
function courtPlaces(): Place[] {
  const server = ManageBasis.CrossServerLogic.getOwnServiceID();
  const [vacantPortrait] = splitList(TemplateReader.getGameConfig(Setting.EMPTY_POSTS));
  return [...MinisterLogic.inst.m_mapData.values()].map((post): Place => {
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
      playerHeadStr: isNpc ? vacantPortrait : post.playerHeadInfo,
    };
  });
}
