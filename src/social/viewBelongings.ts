/*
 * Requests details of something another player owns and opens the matching panel when the reply
 * arrives. Sending and receiving are separate steps, linked only by the context that `Requests`
 * keeps: the hero and troop requests store the owner's uid, and it is read back from
 * `Requests.answered` while the reply is handled. `cardOf` builds the part that both of those
 * panels share.
 */
import { num } from '../core/num';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { TacticalData } from '../hero/tactics/TacticalData';
import { BagData } from '../items/BagData';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';

// Details of other players' heroes, troops and equipment

const { API } = Proto;

/**
 * The context must be the bare uid, because `cardOf` compares it with `CharData.playerUid` by
 * `===`. An object or a string would never match, and the own tactics would lose their additional
 * data.
 */
export function sendViewHeroInfo({ playerUID, heroUID }: { playerUID: number; heroUID: number }): void {
  Requests.send(
    API.ProtoHero_HeroGetOtherPlayerHeroInfoReq,
    { otherPlayerUid: playerUID, heroUid: heroUID },
    { context: playerUID },
  );
}

/** Opens the details of another player's hero. */
export function recvViewHeroInfo(reply: Reply<'ProtoHero_HeroGetOtherPlayerHeroInfoReq'>): void {
  const { heroInfo: heroData, heroYuan, resonanceSkills } = reply;
  // A reply without a hero opens nothing.
  if (heroData)
    openPanel(PanelManageIdx.HERO_DETAIL_SEE, {
      ...cardOf(reply),
      // `sendViewHeroInfo` has stored the player's uid with the request.
      playerUid: Number(Requests.answered) || 0,
      heroData,
      heroYuan,
      skChange: resonanceSkills.map(num),
    });
}

/**
 * The reply handler doesn't read the context itself, but `cardOf` needs it to recognise the
 * player's own troop.
 */
export function sendViewSoldierInfo({ playerUID, soldierUID }: { playerUID: number; soldierUID: number }): void {
  Requests.send(
    API.ProtoBarracks_BarracksGetOtherPlayerSoldierInfoReq,
    { otherPlayerUid: playerUID, soldierUid: soldierUID },
    { context: playerUID },
  );
}

export function recvViewSoldierInfo(reply: Reply<'ProtoBarracks_BarracksGetOtherPlayerSoldierInfoReq'>): void {
  const { soldierInfo: resp } = reply;
  if (resp) openPanel(PanelManageIdx.CAMP_DETAIL_SEE, { ...cardOf(reply), resp });
}

/**
 * Stores no context, since the handler for items takes everything from the reply.
 */
export function sendViewItemInfo({ playerUID, itemUID }: { playerUID: number; itemUID: number }): void {
  Requests.send(API.ProtoItem_ItemGetOtherPlayerItemInfoReq, { otherPlayerUid: playerUID, itemUid: itemUID });
}

export function recvViewItemInfo({ itemInfo }: Reply<'ProtoItem_ItemGetOtherPlayerItemInfoReq'>): void {
  if (!itemInfo) return;
  // `isShare` and `intensify` come after the spread, so they win over fields of the same name in
  // the converted item.
  openPanel(PanelManageIdx.BAG_EQUIP_DETAIL, {
    ...BagData.changeItemData(null, itemInfo),
    isShare: true,
    intensify: itemInfo.equipIntensufy,
  });
}

/** Data from the reply that the panels for another player's hero and troop both need. */
const cardOf = ({
  propkey: PropKey,
  propskey: InterPropKey,
  playerLv: playerlv,
  detailedProps: detailData,
  quickEquip: equipInfo,
  tacticalInfo,
  mountInfo,
  weaponInfo: templeInfo,
  skillInfo,
  ministerPower,
}: Reply<'ProtoHero_HeroGetOtherPlayerHeroInfoReq'> | Reply<'ProtoBarracks_BarracksGetOtherPlayerSoldierInfoReq'>) => ({
  PropKey,
  InterPropKey,
  playerlv,
  detailData,
  equipInfo,
  // `TacticalData` has more data about the player's own tactics than the reply, such as their quality.
  tacticalInfo:
    Requests.answered === CharData.playerUid
      ? tacticalInfo.map((tactic) => TacticalData.inst.MapTactical[tactic.tid] ?? tactic)
      : tacticalInfo,
  mountInfo,
  templeInfo,
  skillInfo,
  ministerPower,
});
