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
 * the order of their start areas.
 */
export function colourSides(): void {
  const family = ResouMapData.inst.getMapType();
  const ownFaction = ResouMapData.MyFactionUid();
  const areas = [...ResouMapData.getBirthStatus().values()].filter(({ factionUid }) => factionUid);
  const isOfFour = family === Family.FOUR_SERVERS;
  const sides: ReturnType<typeof sidesBySlot> = isOfFour ? sidesBySlot() : {};
  const colours = isOfFour ? [] : configuredSides();
  let nextColour = 1;
  for (const { id, factionUid } of areas) {
    const isOwn = factionUid === ownFaction;
    const side = isOfFour ? sides[isOwn ? OWN_SLOT : id % 10] : colours[isOwn ? 0 : nextColour++ % colours.length];
    if (!side) continue;
    const stored = family === Family.KING_WAR ? LegionData.getLegionSimpleInfo(factionUid) : serverSide(factionUid);
    if (stored) Object.assign(stored, side);
  }
}

function configuredSides(): Side[] {
  return TemplateReader.getGameConfig(Setting.KING_WAR_COLOURS)
    .split(',')
    .map((item) => {
      const [color, flag] = item.split(':');
      return { color, flag };
    });
}

function sidesBySlot(): Record<number, Side | undefined> {
  const flags = ComFunConfig.strTalentToObject(TemplateReader.getGameConfig(SLOT_FLAGS_SETTING)) as Record<
    string,
    string
  >;
  return Object.fromEntries(
    TemplateReader.getGameConfig(SLOT_COLOURS_SETTING)
      .split(',')
      .map((item) => item.split(':'))
      .map(([key, , color]) => [Number(key) % 10, { color, flag: flags[key] ?? '' }]),
  );
}

function serverSide(server: number): Side {
  const { ServerFlagMap } = CrossServerLogic.inst;
  const stored = ServerFlagMap.get(String(server)) ?? { color: '', flag: '' };
  ServerFlagMap.set(String(server), stored);
  return stored;
}
