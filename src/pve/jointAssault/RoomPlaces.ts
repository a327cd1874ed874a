import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { clearHeroPortrait } from '../../core/heroPortrait';
import { MessageBoxID } from '../../core/MessageBoxID';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import { LegionData } from '../../legion/LegionData';
import { CharData } from '../../player/CharData';
import { ROOM_PLACES } from './assaultRules';
import { InstanceDWLogic, WORLD_CHAT, LEGION_CHAT } from './InstanceDWLogic';
import { isLeader, type InstanceDWRoomPlayerData } from './rooms';

const TO_WORLD_TEXT = 905024;
const TO_LEGION_TEXT = 905025;
const KICK_TEXT = 905033;

/** Pages of `c_success`, the text below a player. */
enum MemberPage {
  PREPARES,
  HAS_WON,
  ASSISTS,
}

type Place = UiOf<'FuBen/ChapterTeamRoom.lst_content_item'>;

/**
 * The places of a room in the joint assaults. A place shows one of the players, or if it is free two buttons that
 * invite others: by a message in the world chat or in the legion chat.
 */
export class RoomPlaces {
  constructor(private readonly list: UiList<Place>) {
    list.setRenderer(this, this.drawPlace);
  }

  update(): void {
    this.list.numItems = ROOM_PLACES;
    this.updateInvitations();
  }

  /** Enables the invitation buttons of the chats that accept a new invitation. */
  updateInvitations(): void {
    const { m_data: data } = InstanceDWLogic.inst;
    if (!data?.ownRoom) return;
    const canChat = FunctionManage.inst.IsOpen(FunctionManageIdx.CHAT_USE);
    const members = data.ownRoom.aryPlayer.length;
    for (let index = 0; index < this.list.numChildren; index++) {
      const place: Place = this.list.rowAt(index)!;
      const isVisible = canChat && index >= members;
      drawInvitation(place, 'world', isVisible, data.cdWorldTime);
      drawInvitation(place, 'faction', isVisible, data.cdFactionTime);
    }
  }

  /** Draws a player or a free place. The leader can remove other players who have not won yet. */
  private drawPlace(index: number, place: Place): void {
    const room = InstanceDWLogic.ownRoom;
    const member = room?.aryPlayer[index];
    const isLeadersPlace = !!member && index === 0;
    place.name = `place_${index}`;
    place.setPage('c_empty', !member);
    const fighterPage = member?.state ? MemberPage.HAS_WON : MemberPage.PREPARES;
    place.setPage('c_success', member?.isXZtag ? MemberPage.ASSISTS : fighterPage);
    place.setPage('c_house', isLeadersPlace);

    const figure = place.getChild('lod_monster');
    const removeButton = place.getChild('btn_Kickout');
    const inviteWorldButton = place.getChild('btn_world_invite');
    const inviteLegionButton = place.getChild('btn_faction_invite');
    for (const child of [removeButton, figure, inviteWorldButton, inviteLegionButton]) child.offAll(this);
    // Players who have won stay: they help the leader.
    removeButton.visible = !!member && isLeader(room) && member.playerUID !== CharData.playerUid && !member.state;

    if (member) {
      this.drawMember(place, member);
      return;
    }
    clearHeroPortrait(figure);
    inviteWorldButton.onClick(this, this.invite, [WORLD_CHAT]);
    inviteLegionButton.onClick(this, this.invite, [LEGION_CHAT]);
  }

  /** Shows a member by the hero of his portrait. A tap on the hero opens the member's profile. */
  private drawMember(place: Place, member: InstanceDWRoomPlayerData): void {
    const figure = place.getChild('lod_monster');
    const [portraitHero] = member.strPlayerHead.split(':');
    ComFunConfig.createHeroSpineAni(figure, null, portraitHero);
    place.getChild('text_name').text = member.name;
    place.getChild('text_lv').text = String(member.lv);
    place.getChild('com_power').getChild('text_power').text = ComFunConfig.frameValue2(member.power);
    place.getChild('btn_Kickout').onClick(this, this.removeMember, [member]);
    figure.onClick(this, () => openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid: member.playerUID }));
  }

  private invite(chat: number): void {
    InstanceDWLogic.sendInvitation(chat);
    prompt(chat === WORLD_CHAT ? TO_WORLD_TEXT : TO_LEGION_TEXT);
  }

  /** Removes a member from the room after the leader has confirmed it. */
  private removeMember({ name, playerUID }: InstanceDWRoomPlayerData): void {
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION_HIDEABLE_TODAY,
      PanelId: PanelManageIdx.INSTANCE_DW_TEAM,
      popupID: MessageBoxID.KICK_OUT_DW,
      content: TemplateReader.getLanguageById2(KICK_TEXT, name),
      okHandler: Callback.of(null, () => InstanceDWLogic.sendKickoutRoom(playerUID)),
    });
  }
}

/**
 * Draws the button that invites players to a free place, by the world chat or the legion chat ("faction"). A text says
 * how long the player has to wait until the next invitation, which is possible from `allowedAt` (in server seconds), or
 * that he has no legion.
 */
function drawInvitation(place: Place, chat: 'world' | 'faction', isVisible: boolean, allowedAt: number): void {
  const button = place.getChild(`btn_${chat}_invite`);
  const text = place.getChild(`text_cd_${chat}`);
  const lacksLegion = chat === 'faction' && !LegionData.isHaveLegion();
  const secondsToWait = allowedAt - CharData.time;
  button.visible = isVisible;
  button.enabled = secondsToWait <= 0 && !lacksLegion;
  text.visible = isVisible && !button.enabled;
  text.text = lacksLegion
    ? TemplateReader.getLanguageById(Text.NO_LEGION)
    : ComFunConfig.frameTimeFM(Math.max(Math.ceil(secondsToWait), 0));
}
