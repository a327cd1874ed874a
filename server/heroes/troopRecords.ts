import type { Init } from '../../src/proto/codec';
import type { Reply } from '../../src/proto/Proto';
import type { Player } from '../core/Player';
import { type Troop, troopsOf, troopUid } from '../troops/troops';
import { troopSkills } from '../troops/troopSkills';
import { refinementOf } from '../troops/refinement';
import { TROOP_ATTRIBUTES, troopValues } from '../troops/troopAttributes';
import { powerOfValues } from './heroPower';
import { heroesOf } from './heroes';
import { phantomText } from './phantoms';

// Troop types as clients know them.

type WireTroop = Init<Reply<'ProtoBarracks_BarracksGetSoldierInfoReq'>['soldierInfos'][number]>;

/** A troop type with its levels, skills and attributes for the client, which shows it in the barracks. */
export function troopRecord(player: Player, troop: Troop): WireTroop {
  const uid = troopUid(player, troop.id);
  const leader = Object.values(heroesOf(player)).find((hero) => hero.troop === troop.id);
  const values = troopValues(player, troop);
  // Values that the player has refined: attack, defence, health, hit and critical.
  const [patk, pdef, php, phit, pcrit] = troop.refined;
  return {
    soldierId: troop.id,
    soldierUid: uid,
    lv: troop.level,
    soldierExp: troop.exp,
    star: troop.star,
    patk,
    pdef,
    php,
    phit,
    pcrit,
    ithero: leader?.uid ?? 0,
    skills: troopSkills(troop),
    wakenId: troop.wakeSite,
    armyStunt: Object.entries(troop.support ?? {}).map(([root, site]) => ({ type: Number(root), site })),
    power: powerOfValues(values),
    propvalue: TROOP_ATTRIBUTES.map((name) => values[name]),
    phantomBodyInfo: phantomText(player, uid),
  };
}

/** Message that updates changed troop types at the client, with the refinement level that all troop types share. */
export function troopUpdate(
  player: Player,
  ids: readonly number[],
): Init<Reply<'ProtoBarracks_BarracksUpdateSoldierReq'>> {
  const troops = troopsOf(player);
  const { level, exp } = refinementOf(player);
  return {
    soldierInfo: ids.map((id) => troopRecord(player, troops[id])),
    propkey: TROOP_ATTRIBUTES,
    armyRefELv: level,
    armyRefExp: exp,
  };
}
