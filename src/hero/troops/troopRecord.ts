import { num } from '../../core/num';
import { TemplateReader } from '../../core/TemplateReader';
import { report } from '../../engine/report';
import type { Messages } from '../../generated/proto/messages';
import { HeroData } from '../heroes/HeroData';
import { HeroUidToId } from '../heroes/ownHeroes';
import { fromRow, troopsById } from './ownTroops';
import { wornCards } from '../wornCards';

type SoldierInfo = Messages['ProtoBarracks.SoldierInfo'];

const NO_POWER = 2333;
const OWNED = 1;

/** Keys of the attributes, in the order of the value lists in the server's messages. */
export const attributeKeys: { own: readonly string[]; inner: readonly string[] } = { own: [], inner: [] };

export function init(infos: readonly SoldierInfo[], keys: readonly string[], innerKeys: readonly string[]): void {
  if (keys.length) attributeKeys.own = keys;
  if (innerKeys.length) attributeKeys.inner = innerKeys;
  for (const info of infos) setArmy(info);
}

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
    patk: info.patk || troop.patk,
    pdef: info.pdef || troop.pdef,
    pmaxhp: info.php || troop.pmaxhp,
    mcrit: info.pcrit || troop.mcrit,
    mhit: info.phit || troop.mhit,
    power: info.power || NO_POWER,
    wakeSite: info.wakenId,
    ithero: HeroUidToId(num(info.ithero)),
    phantomInfo: info.phantomBodyInfo ? info.phantomBodyInfo.split(';') : [],
  });
  troop.aryPhantomCards = wornCards(troop.phantomInfo);
  info.propvalue.forEach((value, i) => attributeKeys.own[i] && (troop.prop[attributeKeys.own[i]] = num(value)));
  info.propsvalue.forEach((value, i) => attributeKeys.inner[i] && (troop.prop[attributeKeys.inner[i]] = num(value)));
  troop.talentSite = getTalentStar(info.armyStunt);
  troopsById.set(troop.id, troop);
  if (troop.ithero) HeroData.inst.getHeroStrength(troop.ithero, troop.power);
}

/** Id of the last activated site (upgrade step) in each support of a troop type, by the number of the support. */
export function getTalentStar(sites: readonly { type: number; site: number }[]): number[] {
  const reached: number[] = [];
  for (const { type, site } of sites) reached[type] = site;
  return reached;
}
