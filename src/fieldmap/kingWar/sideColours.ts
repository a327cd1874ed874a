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

/**
 * Gives each side of the king war its colour and flag. The player's side gets the first colour; the others follow in
 * the order of their start areas. In the war of four servers, the colours belong to the start areas.
 */
export function colourSides(): void {
  const family = ResouMapData.inst.getMapType();
  const ownFaction = ResouMapData.MyFactionUid();
  const areas = [...ResouMapData.getBirthStatus().values()].filter(({ factionUid }) => factionUid);
  const isOfFourServers = family === Family.FOUR_SERVERS;
  const sidesOfAreas = isOfFourServers ? sidesByArea() : {};
  const sides = isOfFourServers ? [] : configuredSides();
  let nextSide = 1;
  for (const { id, factionUid } of areas) {
    const isOwn = factionUid === ownFaction;
    // The keys of `sidesOfAreas` are the last digits of the areas' ids.
    const side = isOfFourServers
      ? sidesOfAreas[isOwn ? OWN_SLOT : id % 10]
      : sides[isOwn ? 0 : nextSide++ % sides.length];
    if (!side) continue;
    const stored = family === Family.KING_WAR ? LegionData.getLegionSimpleInfo(factionUid) : serverSide(factionUid);
    if (stored) Object.assign(stored, side);
  }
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
