import { ComFunConfig } from '../../core/ComFunConfig';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { LegionData } from '../../legion/LegionData';
import { CrossServerLogic } from '../../pvp/CrossServerLogic';
import { ResouMapData } from '../ResouMapData';
import { Family } from '../sides';

const SLOTS = 1022074;
const SLOT_FLAGS = 1022075;
const OWN_SLOT = 5;

interface Side {
  color: string;
  flag: string;
}

/** The player's side takes the first colour, the others follow by their start areas. */
export function colourSides(): void {
  const family = ResouMapData.inst.getMapType();
  const own = ResouMapData.MyFactionUid();
  const areas = [...ResouMapData.getBirthStatus().values()].filter(({ factionUid }) => factionUid);
  const isOfFour = family === Family.FOUR_SERVERS;
  const sides: ReturnType<typeof slots> = isOfFour ? slots() : {};
  const colours = isOfFour ? [] : listed();
  let next = 1;
  for (const { id, factionUid } of areas) {
    const isOwn = factionUid === own;
    const side = isOfFour ? sides[isOwn ? OWN_SLOT : id % 10] : colours[isOwn ? 0 : next++ % colours.length];
    if (!side) continue;
    const known = family === Family.KING_WAR ? LegionData.getLegionSimpleInfo(factionUid) : serverSide(factionUid);
    if (known) Object.assign(known, side);
  }
}

function listed(): Side[] {
  return TemplateReader.getGameConfig(Setting.KING_WAR_COLOURS)
    .split(',')
    .map((item) => {
      const [color, flag] = item.split(':');
      return { color, flag };
    });
}

function slots(): Record<number, Side | undefined> {
  const flags = ComFunConfig.strTalentToObject(TemplateReader.getGameConfig(SLOT_FLAGS)) as Record<string, string>;
  return Object.fromEntries(
    TemplateReader.getGameConfig(SLOTS)
      .split(',')
      .map((item) => item.split(':'))
      .map(([key, , color]) => [Number(key) % 10, { color, flag: flags[key] ?? '' }]),
  );
}

function serverSide(server: number): Side {
  const { ServerFlagMap } = CrossServerLogic.inst;
  const known = ServerFlagMap.get(String(server)) ?? { color: '', flag: '' };
  ServerFlagMap.set(String(server), known);
  return known;
}
