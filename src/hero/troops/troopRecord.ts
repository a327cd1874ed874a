import { num } from '../../core/num';
import { TemplateReader } from '../../core/TemplateReader';
import { report } from '../../engine/report';
import type { Messages } from '../../generated/proto/messages';
import { HeroData } from '../heroes/HeroData';
import { HeroUidToId } from '../heroes/ownHeroes';
import { fromRow, troopsById } from './ownTroops';
import { wornCards } from '../wornCards';
import { ArmyClassData } from './ArmyClassData';
import { NO_POWER } from '../heroes/heroRecord';

type SoldierInfo = Messages['ProtoBarracks.SoldierInfo'];

/** Value of `islock`. */
const OWNED = 1;

/** Keys of the attributes, in the order of the value lists in the server's messages. */
export const attributeKeys: { own: readonly string[]; inner: readonly string[] } = { own: [], inner: [] };

/** Takes over troop types from the server. An empty list of keys means that the keys have not changed. */
export function init(infos: readonly SoldierInfo[], keys: readonly string[], innerKeys: readonly string[]): void {
  if (keys.length) attributeKeys.own = keys;
  if (innerKeys.length) attributeKeys.inner = innerKeys;
  for (const info of infos) setArmy(info);
}

/** Takes over one of the player's troop types from the server. */
export function setArmy(info: SoldierInfo): void {
  const row = TemplateReader.getTemplateById(TemplateReader.ARMY, info.soldierId);
  if (!row) {
    report(`the server names an unknown troop type ${info.soldierId}`);
    return;
  }

  const troop = fromRow(row);
  Object.assign(troop, {
    uid: num(info.soldierUid),
    islock: OWNED,
    lv: info.lv,
    star: info.star || row.initStar,
    skills: [...info.skills],
    exp: info.soldierExp,
    ...refinedValues(info, troop),
    power: info.power || NO_POWER,
    wakeSite: info.wakenId,
    ithero: HeroUidToId(num(info.ithero)),
    phantomInfo: info.phantomBodyInfo ? info.phantomBodyInfo.split(';') : [],
  });

  troop.aryPhantomCards = wornCards(troop.phantomInfo);
  setAttributes(troop, attributeKeys.own, info.propvalue);
  setAttributes(troop, attributeKeys.inner, info.propsvalue);
  troop.talentSite = getTalentStar(info.armyStunt);
  troopsById.set(troop.id, troop);
  updateStrengthOfHero(troop);
}

/** Values that the player can refine. The server sends 0 for those that he has never refined: they stay as they are. */
function refinedValues(info: SoldierInfo, { patk, pdef, pmaxhp, mcrit, mhit }: ArmyClassData) {
  return {
    patk: info.patk || patk,
    pdef: info.pdef || pdef,
    pmaxhp: info.php || pmaxhp,
    mcrit: info.pcrit || mcrit,
    mhit: info.phit || mhit,
  };
}

/** The strength of a hero includes the power of the troops that he leads. */
function updateStrengthOfHero({ ithero: heroId, power }: ArmyClassData): void {
  if (heroId) HeroData.inst.getHeroStrength(heroId, power);
}

/** Stores attributes, which the server sends as a list of values in the order of `keys`. */
function setAttributes(troop: ArmyClassData, keys: readonly string[], values: readonly (number | bigint)[]): void {
  values.forEach((value, i) => {
    if (keys[i]) troop.prop[keys[i]] = num(value);
  });
}

/** Id of the last activated site (upgrade step) in each support of a troop type, by the number of the support. */
export function getTalentStar(sites: readonly { type: number; site: number }[]): number[] {
  const reached: number[] = [];
  for (const { type, site } of sites) reached[type] = site;
  return reached;
}
