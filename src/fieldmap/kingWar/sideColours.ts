import { ComFunConfig } from '../../core/ComFunConfig';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { LegionData } from '../../legion/LegionData';
import { CrossServerLogic } from '../../pvp/CrossServerLogic';
import { ResouMapData } from '../ResouMapData';
import { Family } from '../sides';

const SLOT_COLOURS_SETTING = 1022074;
const SLOT_FLAGS_SETTING = 1022075;
/** Slot (see `slotOf`) whose colour and flag the player's side always gets. */
const OWN_SLOT = 5;

interface Look {
  color: string;
  flag: string;
}

interface StartArea {
  id: number;
  factionUid: number;
}

/** Gives each side its colour and flag. In the king war the sides are legions, in all other wars servers. */
export function colourSides(): void {
  const family = ResouMapData.inst.getMapType();
  const areas = [...ResouMapData.getBirthStatus().values()].filter(({ factionUid }) => factionUid);
  const looks = family === Family.FOUR_SERVERS ? looksByArea(areas) : looksInOrder(areas);
  areas.forEach(({ factionUid }, i) => {
    if (!looks[i]) return;
    const side = family === Family.KING_WAR ? LegionData.getLegionSimpleInfo(factionUid) : serverSide(factionUid);
    if (side) Object.assign(side, looks[i]);
  });
}

/** The player's side gets the first colour. The others follow in the order of their start areas. */
function looksInOrder(areas: readonly StartArea[]): (Look | undefined)[] {
  const looks = configuredLooks();
  const ownFaction = ResouMapData.MyFactionUid();
  let next = 1;
  return areas.map(({ factionUid }) => (factionUid === ownFaction ? looks[0] : looks[next++ % looks.length]));
}

/** In the war of four servers, each start area has its own colour. Only the player's side always has the same one. */
function looksByArea(areas: readonly StartArea[]): (Look | undefined)[] {
  const looks = looksBySlot();
  const ownFaction = ResouMapData.MyFactionUid();
  return areas.map(({ id, factionUid }) => looks[factionUid === ownFaction ? OWN_SLOT : slotOf(id)]);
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

/**
 * Colours and flags in the war of four servers, by the slot of the start area. The settings are "areaId:…:colour,…" and
 * "areaId:flag,…".
 */
function looksBySlot(): Record<number, Look | undefined> {
  const flagsByArea = ComFunConfig.strTalentToObject(TemplateReader.getGameConfig(SLOT_FLAGS_SETTING));
  const areas = TemplateReader.getGameConfig(SLOT_COLOURS_SETTING).split(',');
  return Object.fromEntries(
    areas.map((area) => {
      const [areaId, , color] = area.split(':');
      return [slotOf(Number(areaId)), { color, flag: flagsByArea[areaId] ?? '' }];
    }),
  );
}

/** The stored colour and flag of a server, which other classes read. */
function serverSide(server: number): Look {
  const { ServerFlagMap } = CrossServerLogic.inst;
  const stored = ServerFlagMap.get(String(server)) ?? { color: '', flag: '' };
  ServerFlagMap.set(String(server), stored);
  return stored;
}
