import { ComFunConfig } from '../../core/ComFunConfig';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { LegionData } from '../../legion/LegionData';
import { CrossServerLogic } from '../../pvp/CrossServerLogic';
import { ResouMapData } from '../ResouMapData';
import { Family } from '../sides';

const SLOT_COLOURS_SETTING = 1022074;
const SLOT_FLAGS_SETTING = 1022075;
const OWN_SLOT = 5;

interface Side {
  color: string;
  flag: string;
}

interface StartArea {
  id: number;
  factionUid: number;
}

/** Gives each side of the king war its colour and flag. A side is a legion or a server. */
export function colourSides(): void {
  const family = ResouMapData.inst.getMapType();
  const areas = [...ResouMapData.getBirthStatus().values()].filter(({ factionUid }) => factionUid);
  const sides = family === Family.FOUR_SERVERS ? sidesByPlace(areas) : sidesInOrder(areas);
  areas.forEach(({ factionUid }, i) => {
    if (!sides[i]) return;
    const stored = family === Family.KING_WAR ? LegionData.getLegionSimpleInfo(factionUid) : serverSide(factionUid);
    if (stored) Object.assign(stored, sides[i]);
  });
}

/** The player's side gets the first colour. The others follow in the order of their start areas. */
function sidesInOrder(areas: readonly StartArea[]): (Side | undefined)[] {
  const sides = configuredSides();
  const ownFaction = ResouMapData.MyFactionUid();
  let next = 1;
  return areas.map(({ factionUid }) => (factionUid === ownFaction ? sides[0] : sides[next++ % sides.length]));
}

/** In the war of four servers, each start area has its own colour. Only the player's side always has the same one. */
function sidesByPlace(areas: readonly StartArea[]): (Side | undefined)[] {
  const sides = sidesByArea();
  const ownFaction = ResouMapData.MyFactionUid();
  return areas.map(({ id, factionUid }) => sides[factionUid === ownFaction ? OWN_SLOT : id % 10]);
}

/** Colours and flags of the sides. The setting is "colour:flag,…". */
function configuredSides(): Side[] {
  const entries = TemplateReader.getGameConfig(Setting.KING_WAR_COLOURS).split(',');
  return entries.map((entry) => {
    const [color, flag] = entry.split(':');
    return { color, flag };
  });
}

/**
 * Colours and flags in the war of four servers, by the last digit of the start area's id; `OWN_SLOT` is that of the
 * player's side. The settings are "area:…:colour,…" and "area:flag,…".
 */
function sidesByArea(): Record<number, Side | undefined> {
  const flags = ComFunConfig.strTalentToObject(TemplateReader.getGameConfig(SLOT_FLAGS_SETTING)) as Record<
    string,
    string
  >;
  const colours = TemplateReader.getGameConfig(SLOT_COLOURS_SETTING).split(',');
  return Object.fromEntries(
    colours.map((entry) => {
      const [area, , color] = entry.split(':');
      return [Number(area) % 10, { color, flag: flags[area] ?? '' }];
    }),
  );
}

/** The stored colour and flag of a server, which other classes read. */
function serverSide(server: number): Side {
  const { ServerFlagMap } = CrossServerLogic.inst;
  const stored = ServerFlagMap.get(String(server)) ?? { color: '', flag: '' };
  ServerFlagMap.set(String(server), stored);
  return stored;
}
