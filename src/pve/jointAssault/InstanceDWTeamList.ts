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
import { ROOM_PLACES } from './assaultRules';
import { buyAttempts, hasAttempt } from '../instanceFight';
import { InstanceDWLogic, type InstanceDWRoomData } from './InstanceDWLogic';
import type { InstanceDWTeamListData } from './InstanceDWTeamListData';
import { PasswordUse } from './InstanceDWPasswordParam';

const BATTLE_TYPE = BattleType.COMBAT_TYPE_FB_DW;
const TEAM_OF_TEXT = 905023;
const ROOM_IS_GONE_TEXT = 905005;
const LACKS_ATTEMPT = 1;

/** Open teams for one fortress. */
export class InstanceDWTeamList extends QF_Window<'FuBen/com_teamList'> {
  private record!: InstanceDWTeamListData;
  private rooms: InstanceDWRoomData[] = [];
  /**
   * Rooms that no longer exist. They keep their row while the window is open, so that no other row moves under the
   * player's finger.
   */
  private closedRooms = new Set<InstanceDWRoomData>();
  private isFirstList = true;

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

  override onDisplay(record: InstanceDWTeamListData): boolean {
    super.onDisplay(record);
    this.record = record;
    const pass = TemplateReader.getTemplateById(TemplateReader.FB_TEAM_WORD, record.passID);
    this.view.getChild('text_monster').text = `${pass?.name ?? ''} Lv.${pass?.lv ?? ''}`;
    this.view.getChild('text_power').text = ComFunConfig.frameValue2(pass?.power_show ?? 0);
    this.isFirstList = true;
    this.showRooms();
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

  private showRooms(): void {
    const rooms = InstanceDWLogic.inst.m_data?.aryRoom ?? [];
    const open = rooms.filter(({ passID }) => passID === this.record.passID);
    this.rooms = keepRows(this.isFirstList ? [] : this.rooms, open, ({ roomUID }) => roomUID);
    this.closedRooms = new Set(this.rooms.filter((room) => !open.includes(room)));
    this.view.getChild('lst_team').numItems = this.rooms.length;
  }

  private refresh(): void {
    this.showRooms();
    this.isFirstList = false;
    if (this.record.roomID) this.followInvitation();
  }

  private followInvitation(): void {
    const { record } = this;
    const { roomID, passID } = record;
    const room = this.rooms.find((one) => one.roomUID === roomID && !this.closedRooms.has(one));
    if (!room) prompt(record.isOut ? Text.TEAM_IS_GONE : ROOM_IS_GONE_TEXT);
    else if (room.aryPlayer.length >= ROOM_PLACES) prompt(Text.TEAM_IS_FULL);
    else if (this.mayJoin(passID)) this.join(room);
    else if (record.isOut) {
      // Offers a purchase only once for each invitation. When the player has bought an attempt, `InstanceDW` opens this
      // list again.
      record.isOut = false;
      InstanceDWLogic.isLackTime = LACKS_ATTEMPT;
      InstanceDWLogic.roomData = { roomID, passID };
      buyAttempts(BATTLE_TYPE);
      return;
    }
    record.roomID = 0;
  }

  private mayJoin(pass: number): boolean {
    const mayAssist = pass <= (InstanceDWLogic.inst.m_data?.passID ?? 0) && InstanceDWLogic.getXiezhuSurplusCount() > 0;
    return mayAssist || InstanceDWLogic.getSurplusCount() > 0;
  }

  private join(roomData: InstanceDWRoomData): void {
    if (this.mayJoin(roomData.passID))
      openPanel(PanelManageIdx.INSTANCE_DW_TEAM_PASSWORD, { type: PasswordUse.JOIN, roomData });
    else buyAttempts(BATTLE_TYPE);
  }

  private drawRoom(index: number, item: UiOf<'FuBen/com_teamList.lst_team_item'>): void {
    const room = this.rooms[index];
    item.name = `room_${room.roomUID}`;
    item.getChild('text_name').text = (room.aryPlayer[0]?.name ?? '') + TemplateReader.getLanguageById(TEAM_OF_TEXT);
    item.setPage('c_lock', room.password ? 1 : 0);
    item.setPage('c_select', room.roomUID === this.record.roomID);
    const players = item.getChild('lstPlayer');
    players.itemRenderer = (i: number, place: UiOf<'FuBen/com_teamList.lst_team_item.lstPlayer_item'>) => {
      const player = room.aryPlayer[i];
      place.setPage('c_have', player ? 0 : 1);
      place.setPage('c_success', player?.state ?? 0);
      place.offAll(this);
      if (!player) return;
      PlayerHeadFrameLogic.showHeadOf(place.getChild('com_playerHead'), player.strPlayerHead);
      place.onClick(this, () => openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid: player.playerUID }));
    };
    players.numItems = ROOM_PLACES;
    const button = item.getChild('btn_add_room');
    button.enabled = room.aryPlayer.length < ROOM_PLACES && !this.closedRooms.has(room);
    button.offAll(this);
    button.onClick(this, this.join, [room]);
  }
}
