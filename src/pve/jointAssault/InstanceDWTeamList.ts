import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { keepRows } from '../../core/keepRows';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { buyAttempts, hasAttempt } from '../instanceFight';
import { ROOM_PLACES } from './assaultRules';
import { InstanceDWLogic } from './InstanceDWLogic';
import { LackingAttempt } from '../../core/LackingAttempt';
import { PasswordUse } from './InstanceDWPasswordParam';
import type { InstanceDWTeamListData } from './InstanceDWTeamListData';
import type { InstanceDWRoomData, InstanceDWRoomPlayerData } from './rooms';

const BATTLE_TYPE = BattleType.COMBAT_TYPE_FB_DW;
const TEAM_OF_TEXT = 905023;
const ROOM_IS_GONE_TEXT = 905005;

/** Pages of `c_have` for a place in a room. */
enum PlacePage {
  MEMBER,
  FREE,
}

type MemberPlace = UiOf<'FuBen/com_teamList.lst_team_item.lstPlayer_item'>;

/**
 * Open teams for one fortress of the joint assaults, each with a button that joins it. The server sends the rooms of
 * these teams, and `refresh` lists them. A player who was invited to a team then joins it at once (`followInvitation`).
 */
export class InstanceDWTeamList extends QF_Window<'FuBen/com_teamList'> {
  private record!: InstanceDWTeamListData;
  private rooms: InstanceDWRoomData[] = [];
  /**
   * Rooms that no longer exist. They keep their row while the window is open, so that no other row moves under the
   * player's finger.
   */
  private closedRooms = new Set<InstanceDWRoomData>();
  /** Whether the server has sent the rooms since the window opened. */
  private hasReceivedRooms = false;

  constructor() {
    super('FuBen/com_teamList');
    const { view } = this;
    view.getChild('lst_team').setRenderer(this, this.drawRoom);
    view
      .getChild('btn_create_team')
      .onClick(
        this,
        () =>
          hasAttempt(BATTLE_TYPE) &&
          openPanel(PanelManageIdx.INSTANCE_DW_TEAM_PASSWORD, { type: PasswordUse.CREATE, passID: this.record.passID }),
      );
  }

  /** Shows the enemy of the fortress, and the teams as soon as the server has sent them. */
  override onDisplay(record: InstanceDWTeamListData): boolean {
    super.onDisplay(record);
    this.record = record;
    const fortress = TemplateReader.getTemplateById(TemplateReader.FB_TEAM_WORD, record.passID);
    this.view.getChild('text_monster').text = `${fortress?.name ?? ''} Lv.${fortress?.lv ?? ''}`;
    this.view.getChild('text_power').text = ComFunConfig.frameValue2(fortress?.power_show ?? 0);
    this.hasReceivedRooms = false;
    this.showRooms({ keepsRows: false });

    GameEventManager.on(GameEventType.INSTANCE_DW_UPDATE, this, this.stateChanged);
    GameEventManager.on(GameEventType.INSTANCE_DW_ROOM_LIST_UPDATE, this, this.refresh);
    // The refusal means that the room is gone or full, or has a new password: reload the list.
    GameEventManager.on(GameEventType.REQUEST_FAILED, this, (code) => {
      if (code === Proto.API.ProtoOrganize_OrganizeJoinRoomReq) InstanceDWLogic.sendGetRoomList(record.passID);
    });
    InstanceDWLogic.sendGetRoomList(record.passID);
    return true;
  }

  /**
   * Closes the window when the player is in a room. After a new day or a reconnection the list of rooms is empty:
   * requests it again.
   */
  private stateChanged(): void {
    const { m_data } = InstanceDWLogic.inst;
    if (m_data?.ownRoom) this.closeWithPopups();
    else if (!m_data?.aryRoom) InstanceDWLogic.sendGetRoomList(this.record.passID);
  }

  /** Called when the server has sent the rooms of the fortress. */
  private refresh(): void {
    // Rooms that were listed before the window opened lose their rows.
    this.showRooms({ keepsRows: this.hasReceivedRooms });
    this.hasReceivedRooms = true;
    const isInvited = !!this.record.roomID;
    if (isInvited) this.followInvitation();
  }

  /** Lists the rooms of the fortress. `keepsRows`: rooms that are already listed keep their rows. */
  private showRooms({ keepsRows }: { keepsRows: boolean }): void {
    const allRooms = InstanceDWLogic.inst.m_data?.aryRoom ?? [];
    const openRooms = allRooms.filter(({ passID: fortress }) => fortress === this.record.passID);
    this.rooms = keepRows(keepsRows ? this.rooms : [], openRooms, ({ roomUID }) => roomUID);
    this.closedRooms = new Set(this.rooms.filter((room) => !openRooms.includes(room)));
    this.view.getChild('lst_team').numItems = this.rooms.length;
  }

  /**
   * The player was invited to a room: he joins it, or learns why he cannot. If he only lacks an attempt, he can buy one,
   * and the invitation stays open.
   */
  private followInvitation(): void {
    const { record } = this;
    const { roomID, passID: fortress, isOut: isFirstTry } = record;
    const room = this.rooms.find((listed) => listed.roomUID === roomID && !this.closedRooms.has(listed));
    const isFull = !!room && room.aryPlayer.length >= ROOM_PLACES;
    const lacksAttempt = !!room && !isFull && !this.mayJoin(fortress);
    if (lacksAttempt && isFirstTry) {
      record.isOut = false;
      // After the purchase, `InstanceDW` opens this list again.
      InstanceDWLogic.isLackTime = LackingAttempt.LACKING;
      InstanceDWLogic.roomData = { roomID, passID: fortress };
      buyAttempts(BATTLE_TYPE);
      return;
    }
    if (!room) prompt(isFirstTry ? Text.TEAM_IS_GONE : ROOM_IS_GONE_TEXT);
    else if (isFull) prompt(Text.TEAM_IS_FULL);
    else if (!lacksAttempt) enter(room);
    // The invitation is finished.
    record.roomID = 0;
  }

  /** Whether the player has an attempt left. Without one, he can only assist, in a fortress that he has won. */
  private mayJoin(fortress: number): boolean {
    const isWon = fortress <= (InstanceDWLogic.inst.m_data?.passID ?? 0);
    const canAssist = isWon && InstanceDWLogic.getXiezhuSurplusCount() > 0;
    return canAssist || InstanceDWLogic.getSurplusCount() > 0;
  }

  /** Called for a tap on the button of a room. */
  private join(room: InstanceDWRoomData): void {
    if (this.mayJoin(room.passID)) enter(room);
    else buyAttempts(BATTLE_TYPE);
  }

  /** Draws a room with its leader's name, its members, and the button that joins it. */
  private drawRoom(index: number, item: UiOf<'FuBen/com_teamList.lst_team_item'>): void {
    const room = this.rooms[index];
    const [leader] = room.aryPlayer;
    item.name = `room_${room.roomUID}`;
    item.getChild('text_name').text = (leader?.name ?? '') + TemplateReader.getLanguageById(TEAM_OF_TEXT);
    item.setPage('c_lock', !!room.password);
    item.setPage('c_select', room.roomUID === this.record.roomID);

    const members = item.getChild('lstPlayer');
    members.itemRenderer = (at: number, place: MemberPlace) => this.drawMember(place, room.aryPlayer[at]);
    members.numItems = ROOM_PLACES;

    const joinButton = item.getChild('btn_add_room');
    joinButton.enabled = room.aryPlayer.length < ROOM_PLACES && !this.closedRooms.has(room);
    joinButton.offAll(this);
    joinButton.onClick(this, this.join, [room]);
  }

  /** Draws a place of a room: a member, marked if he has won already, or a free place. */
  private drawMember(place: MemberPlace, member: InstanceDWRoomPlayerData | undefined): void {
    place.setPage('c_have', member ? PlacePage.MEMBER : PlacePage.FREE);
    place.setPage('c_success', member?.state ?? 0);
    place.offAll(this);
    if (!member) return;
    PlayerHeadFrameLogic.showHeadOf(place.getChild('com_playerHead'), member.strPlayerHead);
    place.onClick(this, () => openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid: member.playerUID }));
  }
}

/** Joins a room. If the room has a password, the player is asked for it. */
const enter = (roomData: InstanceDWRoomData) =>
  openPanel(PanelManageIdx.INSTANCE_DW_TEAM_PASSWORD, { type: PasswordUse.JOIN, roomData });
