import { cellOfKey } from '../../src/fieldmap/grid';
import { monsterPower, ElementType } from '../../src/fieldmap/rules';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { type Quarry } from './quarries';
import { MASTER } from '../../src/pve/monsterHunt/hunterRules';
import { OWN_REALM } from './realms';
import { type Site, siteRow, siteKindOf, openersOf } from './sites';
import { dropOf } from './siteDrops';

// Sites as clients receive them. Resources, ruins and monsters each have fields of their own.

export type WireElement = Init<Messages['ProtoQinHuangTreasure.DestinationInfo']>;

/** The record of a site for clients. Resources, ruins and monsters each add fields of their own. */
export function siteRecord(key: number | string, site: Site): WireElement {
  const { x, y } = cellOfKey(Number(key));
  const { type } = siteRow(site);
  const element = {
    resourceId: site.id,
    elementType: type,
    destinationCoordinateInfo: { X: x, Y: y },
    dropItem: dropOf(site),
  };
  const isGatheredOrChest = siteKindOf(site) === ElementType.RESOURCE;
  if (isGatheredOrChest) return { ...element, remainderResource: Math.ceil(site.left) };
  if (type === ElementType.RUIN) {
    const searchesLeft = openersOf(site) - site.opened.length;
    return { ...element, remainderResource: searchesLeft, receivePlayerUids: site.opened };
  }
  return { ...element, ...monsterRecord(site) };
}

/** Fields that only monsters and legendary heroes have. Players can have summoned or tracked down a monster. */
function monsterRecord(site: Site): WireElement {
  const { called: summoned, quarry: tracked, legend } = site;
  const { name, lv: level, leader } = siteRow(site);
  const monster = {
    name,
    npcLv: level,
    leader,
    power: monsterPower(level),
    wildMonsterHPRate: String(Math.ceil(site.health)),
    itemId: summoned?.item,
  };
  if (legend) {
    const { life: strengthToBeat, wave: godHeroId } = legend;
    return { ...monster, power: strengthToBeat, serverId: OWN_REALM, godHeroId };
  }
  return tracked ? { ...monster, ...quarryRecord(tracked) } : monster;
}

/** What the record of a monster contains in addition if a player has tracked it down. */
const quarryRecord = (quarry: Quarry): WireElement => ({
  elementType: quarry.slot === MASTER ? ElementType.HUNTED_BOSS : ElementType.HUNTED_MONSTER,
  name: quarry.name,
  npcLv: quarry.level,
  leader: quarry.leader,
  power: quarry.power,
  star: quarry.quality,
  playerUid: quarry.finder,
  factionUid: quarry.legion,
  difPlayerUids: quarry.helpers,
  factionHelpNum: quarry.helpers.length,
  wildMonsterRefreshTime: quarry.since,
  wildMonsterIndex: quarry.slot,
});

/** Record that makes clients remove the site from a cell. */
export const goneRecord = (key: number | string): WireElement => {
  const { x, y } = cellOfKey(Number(key));
  return { elementType: ElementType.REMOVED, destinationCoordinateInfo: { X: x, Y: y } };
};
