/*
 * Sends the player's actions on artifacts and god stones to the server, and turns the replies into
 * stored state and events. The requests change nothing locally; new state comes in only through
 * the `recv…` functions. Each of these stores the reply through `ownArtifacts` before it raises an
 * event, so listeners that read the state find the new values.
 */
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { Requests } from '../core/Requests';
import { Proto, type Reply } from '../proto/Proto';
import { type Info, keepInfo, keepStones, updateRefined } from './ownArtifacts';

// Requests about the player's artifacts and god stones, and their replies, which `ownArtifacts` stores.

const { API } = Proto;

export function sendWeaponInfo(): void {
  Requests.send(API.ProtoWeapon_WeaponGetInfoReq);
}

export function sendWeaponItemLv(steps?: number): void {
  // Without `steps`, or with 0, the body has no `num` at all; 5 gives `{ num: 5 }`.
  Requests.send(API.ProtoWeapon_WeaponUseItemUpLvReq, steps ? { num: steps } : {}, { once: true });
}

export function sendWeaponInlay({ site, stoneUid }: { site: number; stoneUid: number }): void {
  Requests.send(API.ProtoWeapon_WeaponInlayReq, { site, stoneUid: BigInt(stoneUid) }, { once: site });
}

export function sendOneKeyInlayReq(weaponId: number): void {
  Requests.send(API.ProtoWeapon_WeaponOnKeyInlayReq, { weaponId }, { once: weaponId });
}

export function sendWeaponSwallow({ masterStone, deputyStone }: { masterStone: number; deputyStone: number[] }): void {
  // `map` also passes the index, but `BigInt` reads only its first argument: [7, 9] becomes [7n,
  // 9n]. A fractional uid throws here, before anything is sent.
  const body = { masterStone: BigInt(masterStone), deputyStone: deputyStone.map(BigInt) };
  Requests.send(API.ProtoWeapon_WeaponSwallowReq, body, { once: masterStone });
}

export function sendQuenchingReq(weaponId: number, times: number): void {
  Requests.send(API.ProtoWeapon_WeaponQuenchingReq, { weaponId, num: times }, { once: weaponId });
}

export function sendUpgradeStarReq(weaponId: number): void {
  Requests.send(API.ProtoWeapon_WeaponUpgradeStarReq, { weaponId }, { once: weaponId });
}

export function recvInfo(info: Info): void {
  keepInfo(info);
  GameEventManager.event(GameEventType.TEMPLE_ARTIFACT);
}

/**
 * Creates the handler of a reply with the new state of the artifacts. `eventMsg` lets windows animate the power
 * first; `event` then redraws them.
 */
function recvState(code: number): (info: Info) => void {
  return (info) => {
    keepInfo(info);
    GameEventManager.eventMsg(code, info);
    GameEventManager.event(GameEventType.TEMPLE_ARTIFACT);
  };
}

/**
 * These four handlers are built once, when the module loads, and differ only in the code that they
 * pass to `eventMsg`.
 */
export const recvLevel = recvState(API.ProtoWeapon_WeaponUseItemUpLvReq);
export const recvInlay = recvState(API.ProtoWeapon_WeaponInlayReq);
export const recvOneKeyInlay = recvState(API.ProtoWeapon_WeaponOnKeyInlayReq);
export const recvSwallow = recvState(API.ProtoWeapon_WeaponSwallowReq);

export function recvStones({ stoneInfos }: Reply<'ProtoWeapon_WeaponPushStoneInfoReq'>): void {
  keepStones(stoneInfos);
  // This message carries no data, so listeners must read the stones from the stored state.
  GameEventManager.eventMsg(API.ProtoWeapon_WeaponPushStoneInfoReq);
}

export function recvQuenching(reply: Reply<'ProtoWeapon_WeaponQuenchingReq'>): void {
  updateRefined(reply);
  GameEventManager.eventMsg(API.ProtoWeapon_WeaponQuenchingReq, reply);
}

/**
 * As in `recvQuenching`, `TEMPLE_ARTIFACT` is not raised here, so a window must listen for this
 * code to notice the new star.
 */
export function recvUpgradeStar(reply: Reply<'ProtoWeapon_WeaponUpgradeStarReq'>): void {
  updateRefined(reply);
  GameEventManager.eventMsg(API.ProtoWeapon_WeaponUpgradeStarReq, reply);
}
