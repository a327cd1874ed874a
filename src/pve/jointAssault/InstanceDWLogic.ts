import { LackingAttempt } from '../../core/LackingAttempt';
import { BattleType } from '../../core/BattleType';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { Requests } from '../../core/Requests';
import type { Messages } from '../../generated/proto/messages';
import { HeroTeamLogic } from '../../hero/teams/HeroTeamLogic';
import { Proto, type Reply } from '../../proto/Proto';
import { VipData } from '../../shop/vip/VipData';
import { ModeState } from '../ModeState';
import { ROOM_PLACES } from './assaultRules';
import { InstanceDWData } from './InstanceDWData';
import { type InstanceDWRoomData, readRoom, ownEntryIn } from './rooms';

const { API } = Proto;
const BATTLE_TYPE = BattleType.COMBAT_TYPE_FB_DW;
export const WORLD_CHAT = 1;
export const LEGION_CHAT = 2;
/** Value of `type` that tells the server that the player has seen the reminder of today. */
export const TIP_SEEN = 2;
const REMOVED_TEXT = 905057;
/** `param` of the window when the player follows an invitation. */
export const INVITED = 'invited';

/**
 * Joint assaults: up to three players gather in a room and attack a fortress. Each fights the same enemy, and a victory
 * weakens it for the others. Players can also assist in a fortress that they have already won; this needs no attempt.
 *
 * The server sends the room after each change (`recvRoom`), and the player's whole state when he loses his room
 * (`recvGetInfo`). `raiseUpdate` then redraws the windows.
 */
export class InstanceDWLogic {
  private static _inst: InstanceDWLogic | null = null;

  static get inst(): InstanceDWLogic {
    return (InstanceDWLogic._inst ??= new InstanceDWLogic());
  }

  /** The player's progress, his room, and the rooms that he can join. Null until the server has sent them. */
  m_data: InstanceDWData | null = null;
  /** 1 if the main window must still remind the player today that he has attempts left. */
  static tap = 0;

  // An invited player without an attempt can buy one first: `InstanceDWTeamList` notes the invitation here and opens the
  // purchase. After the purchase, `InstanceDW` opens the list of teams again, and clears both fields.

  /** Whether an invited player still has to buy the attempt, or has just bought it. */
  static isLackTime = LackingAttempt.NONE;
  /** Room and fortress of the invitation. */
  static roomData: { roomID: number; passID: number } | null = null;

  /** Requests the data after the login and on each new day. */
  private static readonly state = new ModeState({
    functionId: FunctionManageIdx.INSTANCE_DW,
    daily: true,
    request: () => Requests.send(API.ProtoOrganize_OrganizeGetMainInfoReq),
  });

  receiveLogin(): void {
    InstanceDWLogic.state.receiveLogin();
  }

  clearData(): void {
    InstanceDWLogic.state.clearData();
    this.m_data = null;
    InstanceDWLogic.tap = 0;
    InstanceDWLogic.isLackTime = LackingAttempt.NONE;
    InstanceDWLogic.roomData = null;
  }

  // The player's progress and attempts

  sendGetInfo(): void {
    InstanceDWLogic.state.request();
  }

  /**
   * Receives the player's progress and his room. The server also sends them when the player has been removed from his
   * room, and when the room closes because all its players have won.
   */
  static recvGetInfo(reply: Reply<'ProtoOrganize_OrganizeGetMainInfoReq'>): void {
    const { ownRoom: previousRoom = null, surplusInstr: assistedFortresses = [] } = InstanceDWLogic.inst.m_data ?? {};
    InstanceDWLogic.inst.m_data = Object.assign(new InstanceDWData(), {
      passID: reply.id,
      cdWorldTime: reply.wordTime,
      cdFactionTime: reply.factionTime,
      surplusCount: reply.surplusAssistCount,
      // The assisted fortresses come with another reply, see `recvAssists`.
      surplusInstr: assistedFortresses,
      mapInstance: reply.npcData,
      ownRoom: reply.uid && reply.info ? readRoom(reply.info) : null,
    });

    const isRoomShown = ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.INSTANCE_DW_TEAM);
    const isInRoom = !!reply.uid;
    const ownEntryBefore = ownEntryIn(previousRoom);
    const hadNotWon = !!ownEntryBefore && !ownEntryBefore.state;
    // A room closes by itself only after all its players have won. Otherwise its leader has removed the player.
    const wasRemoved = isRoomShown && !isInRoom && hadNotWon;
    if (wasRemoved) prompt(REMOVED_TEXT);
    raiseUpdate();
  }

  /** Attempts that the player has left today. */
  static getSurplusCount(): number {
    return VipData.getSurplusValue(BATTLE_TYPE);
  }

  /** Whether the player has chosen no heroes for joint assaults. */
  static isNullTeam(): boolean {
    return !HeroTeamLogic.getHeroTeam(BATTLE_TYPE).some(Boolean);
  }

  /** Asks whether the player has seen the reminder of today, or with `TIP_SEEN` reports that he has. */
  static sendIsShowTips(type = 1): void {
    if (type === TIP_SEEN) InstanceDWLogic.tap = 0;
    Requests.send(API.ProtoOrganize_OrganizePopupReq, { type });
  }

  /** `state` is 1 if the player has not seen the reminder of today. It is needed only while he has attempts left. */
  static recvIsShowTips({ state }: Reply<'ProtoOrganize_OrganizePopupReq'>): void {
    InstanceDWLogic.tap = InstanceDWLogic.getSurplusCount() ? state : 0;
  }

  // Rooms that the player can join

  static sendGetRoomList(id: number): void {
    Requests.send(API.ProtoOrganize_OrganizeGetTabulationInfoReq, { id });
  }

  /** Receives the rooms of a fortress. Those with the most free places come first. */
  static recvGetRoomList({ infos }: Reply<'ProtoOrganize_OrganizeGetTabulationInfoReq'>): void {
    const { m_data } = InstanceDWLogic.inst;
    if (!m_data) return;
    m_data.aryRoom = infos.map(readRoom).sort((a, b) => a.aryPlayer.length - b.aryPlayer.length);
    GameEventManager.event(GameEventType.INSTANCE_DW_ROOM_LIST_UPDATE);
  }

  /** Whether a room is in the list that was received last, so that it exists. */
  static roomisExit(uid: number): boolean {
    return !!InstanceDWLogic.inst.m_data?.aryRoom?.some(({ roomUID }) => roomUID === uid);
  }

  static roomisFull(uid: number): boolean {
    const room = InstanceDWLogic.inst.m_data?.aryRoom?.find(({ roomUID }) => roomUID === uid);
    return !!room && room.aryPlayer.length >= ROOM_PLACES;
  }

  static sendCreateRoom(instId: number, password: string): void {
    Requests.send(API.ProtoOrganize_OrganizeCreateRoomReq, { instId, password }, { once: true });
  }

  static sendAddRoom(uid: number, password: string): void {
    Requests.send(API.ProtoOrganize_OrganizeJoinRoomReq, { uid, password }, { once: true });
  }

  /** The player has joined a room. The main window opens it, unless it is open already. */
  static recvAddRoom(reply: Reply<'ProtoOrganize_OrganizeJoinRoomReq'>): void {
    InstanceDWLogic.recvRoom(reply);
    if (!ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.INSTANCE_DW_TEAM)) openPanel(PanelManageIdx.INSTANCE_DW);
  }

  // The player's own room

  /** The room in which the player is now. */
  static get ownRoom(): InstanceDWRoomData | null {
    return InstanceDWLogic.inst.m_data?.ownRoom ?? null;
  }

  /** Handles every message that contains the player's own room. */
  static recvRoom({ info }: { info?: Messages['ProtoOrganize.RoomInfo'] }): void {
    const { m_data } = InstanceDWLogic.inst;
    if (!m_data || !info) return;
    m_data.ownRoom = readRoom(info);
    raiseUpdate();
  }

  /** Invites players by a message in a chat: `WORLD_CHAT` or `LEGION_CHAT`. */
  static sendInvitation(type: number): void {
    Requests.send(API.ProtoOrganize_OrganizeRecruitReq, { type }, { once: type });
  }

  static sendKickoutRoom(uid: number): void {
    Requests.send(API.ProtoOrganize_OrganizeKickReq, { kickUid: BigInt(uid) }, { once: uid });
  }

  static sendPassword(password: string): void {
    Requests.send(API.ProtoOrganize_OrganizeModifyPasswordReq, { password }, { once: true });
  }

  static recvPassword({ password }: Reply<'ProtoOrganize_OrganizeModifyPasswordReq'>): void {
    const room = InstanceDWLogic.inst.m_data?.ownRoom;
    if (room) room.password = password;
    raiseUpdate();
  }

  static sendExitRoom(): void {
    const uid = InstanceDWLogic.inst.m_data?.ownRoom?.roomUID;
    if (uid) Requests.send(API.ProtoOrganize_OrganizeQuitRoomReq, { uid }, { once: true });
  }

  static recvExitRoom(): void {
    const { m_data } = InstanceDWLogic.inst;
    if (m_data) m_data.ownRoom = null;
    raiseUpdate();
  }

  // Assists: the player offers his help in some fortresses, and a room that needs him can call him

  /** How often the player can still assist today. */
  static getXiezhuSurplusCount(): number {
    return InstanceDWLogic.inst.m_data?.surplusCount ?? 0;
  }

  static sendOrganizeGetAssistInstIdInfo(): void {
    Requests.send(API.ProtoOrganize_OrganizeGetAssistInstIdInfoReq);
  }

  /** Receives the fortresses in which the player offers his help, and how often he can still assist today. */
  static recvAssists(reply: Reply<'ProtoOrganize_OrganizeGetAssistInstIdInfoReq'>): void {
    const { m_data } = InstanceDWLogic.inst;
    if (!m_data) return;
    m_data.surplusInstr = reply.assistInstIdStr.split(',').filter(Boolean).map(Number);
    m_data.surplusCount = reply.surplusAssistCount;
    GameEventManager.eventMsg(API.ProtoOrganize_OrganizeGetAssistInstIdInfoReq, reply);
  }

  /** Saves the ids of the fortresses in which the player offers his help. */
  static sendOrganizeSetAssistInstIdInfoReq(fortresses: number[]): void {
    const { m_data } = InstanceDWLogic.inst;
    if (m_data) m_data.surplusInstr = fortresses;
    Requests.send(API.ProtoOrganize_OrganizeSetAssistInstIdInfoReq, { assistInstIdStr: fortresses.join(',') });
  }

  /** Searches for another player who assists in the player's room. */
  static sendOrganizeSearchAssistPlayerReq(roomUid: number): void {
    Requests.send(API.ProtoOrganize_OrganizeSearchAssistPlayerReq, { roomUid }, { once: true });
  }
}

/** Redraws the windows of the joint assaults and the red dots. */
function raiseUpdate(): void {
  GameEventManager.event(GameEventType.INSTANCE_DW_UPDATE);
  GameEventManager.event(GameEventType.RED_DOT_UPDATE);
}
