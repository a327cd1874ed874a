import { ComFunConfig } from '../../core/ComFunConfig';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { LegionData } from '../../legion/LegionData';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { ResouMapData } from '../ResouMapData';
import { Family } from '../sides';

const SLOT_FLAGS_SETTING = 1022075;
/** Position of a start area (see `slotOf`) whose colour and flag the player's side always gets. */
const OWN_SLOT = 5;

interface Look {
  color: string;
  flag: string;
}

interface StartArea {
  id: number;
  factionUid: number;
}

/** Gives each side of a war its colour and flag. */
export function colourSides(): void {
  const isWarOfFourServers = ResouMapData.inst.getMapType() === Family.FOUR_SERVERS;
  const lookOf = isWarOfFourServers ? looksByArea() : looksInOrder();
  for (const area of ResouMapData.getBirthStatus().values()) {
    const { factionUid: side } = area;
    const look = side ? lookOf(area) : undefined;
    if (look) setLook(side, look);
  }
}

/** Stores the look of a side. In the king war the sides are legions, in all other wars servers. */
function setLook(side: number, look: Look): void {
  const isWarOfLegions = ResouMapData.inst.getMapType() === Family.KING_WAR;
  const record = isWarOfLegions ? LegionData.getLegionSimpleInfo(side) : serverSide(side);
  if (record) Object.assign(record, look);
}

/** The player's side gets the first look. The others get the next ones, in the order in which their areas are passed. */
function looksInOrder(): (area: StartArea) => Look | undefined {
  const looks = configuredLooks();
  const ownFaction = ResouMapData.MyFactionUid();
  let next = 1;
  return ({ factionUid }) => (factionUid === ownFaction ? looks[0] : looks[next++ % looks.length]);
}

/** In the war of four servers, each start area has its own look. Only the player's side always has the same one. */
function looksByArea(): (area: StartArea) => Look | undefined {
  const looks = looksBySlot();
  const ownFaction = ResouMapData.MyFactionUid();
  return ({ id, factionUid }) => looks[factionUid === ownFaction ? OWN_SLOT : slotOf(id)];
}

/** Colours and flags of the sides. The setting is "colour:flag,…". */
function configuredLooks(): Look[] {
  const entries = TemplateReader.getGameConfig(Setting.KING_WAR_COLOURS).split(',');
  return entries.map((entry) => {
    const [color, flag] = entry.split(':');
    return { color, flag };
  });
}

/** The last digit of a start area's id. */
const slotOf = (areaId: number): number => areaId % 10;

/** Colours and flags of the start areas in the war of four servers, by the last digit of the area's id (its slot). */
function looksBySlot(): Record<number, Look | undefined> {
  // "areaId:flag,…"
  const flagsByArea = ComFunConfig.strTalentToObject(TemplateReader.getGameConfig(SLOT_FLAGS_SETTING));
  const areas = TemplateReader.getGameConfig(Setting.FOUR_SERVERS_COLOURS).split(',');
  const looks: Record<number, Look> = {};
  for (const area of areas) {
    const [areaId, , color] = area.split(':');
    looks[slotOf(Number(areaId))] = { color, flag: flagsByArea[areaId] ?? '' };
  }
  return looks;
}

/** The stored colour and flag of a server, which other classes read. */
function serverSide(server: number): Look {
  const { ServerFlagMap } = CrossServerLogic.inst;
  const stored = ServerFlagMap.get(String(server)) ?? { color: '', flag: '' };
  ServerFlagMap.set(String(server), stored);
  return stored;
}
