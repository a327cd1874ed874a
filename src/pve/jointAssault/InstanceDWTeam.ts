import { explain } from '../../core/explain';
import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { MessageBoxID } from '../../core/MessageBoxID';
import { clearHeroPortrait } from '../../core/heroPortrait';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { LegionData } from '../../legion/LegionData';
import { CharData } from '../../player/CharData';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { setUpAssaultTeam, type FortressRow, showFortress, CardPlace } from './assaultCard';
import { bossPower, ROOM_PLACES } from './assaultRules';
import { showChallengeButton } from '../challengeTasks/challengeButton';
import { buyAttempts, setUpFight } from '../instanceFight';
import {
  InstanceDWLogic,
  type InstanceDWRoomData,
  type InstanceDWRoomPlayerData,
  LEGION_CHAT,
  WORLD_CHAT,
} from './InstanceDWLogic';
import { PasswordUse } from './InstanceDWPasswordParam';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const BATTLE_TYPE = BattleType.COMBAT_TYPE_FB_DW;
const HELP_TEXT = 905002;
const TO_WORLD_TEXT = 905024;
const TO_LEGION_TEXT = 905025;
const LEAVE_TEXT = 905026;
const ALONE_TEXT = 905028;
const KICK_TEXT = 905033;
const MIN_SEARCH_MS = 5000;
const SEARCH_SPREAD_MS = 10_000;

/** Pages of `c_key`, a padlock. The leader changes the password by a tap on it. */
enum PasswordPage {
  NONE,
  OF_OTHER_LEADER,
  OWN,
}

/** Pages of `c_invite`: only the leader has the button that sets a password. */
enum RolePage {
  LEADER,
  MEMBER,
}

/** Pages of `c_success`, the text below a player. */
enum MemberPage {
  PREPARES,
  HAS_WON,
  ASSISTS,
}

type Place = UiOf<'FuBen/ChapterTeamRoom.lst_content_item'>;

/**
 * Room of a team: its players, the enemy, and invitations for free places. Each player fights the enemy alone, and a
 * victory weakens it for the others. `roomChanged` redraws the room after each change, and closes it when the player is
 * out. Meanwhile, the room searches for helpers every few seconds (`scheduleSearch`).
 */
export class InstanceDWTeam extends QF_Dialog<'FuBen/ChapterTeamRoom'> {
  constructor() {
    super('FuBen/ChapterTeamRoom');
    const { view } = this;
    view.getChild('lst_content').setRenderer(this, this.drawPlace);
    view.getChild('com_times').onClick(this, () => buyAttempts(BATTLE_TYPE));
    view.getChild('btn_exit_room').onClick(this, this.leaveRoom);
    view.getChild('btn_combat').onClick(this, this.fight);
    view.getChild('btn_arrangment').onClick(this, () => setUpAssaultTeam());
    for (const name of ['btn_set', 'img_key'] as const)
      view
        .getChild(name)
        .onClick(this, () =>
          openPanel(PanelManageIdx.INSTANCE_DW_TEAM_PASSWORD, { type: PasswordUse.CHANGE, roomData: this.room }),
        );
  }

  /** Shows the player's team. Without one, opens the list of fortresses instead. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    if (!this.room) {
      openPanel(PanelManageIdx.INSTANCE_DW);
      return false;
    }
    super.onDisplay(record);
    GameEventManager.on(GameEventType.INSTANCE_DW_UPDATE, this, this.roomChanged);
    GameEventManager.on(GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE, this, this.update);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.showInvitations);
    showChallengeButton(this, this.view.getChild('btn_challenge'), FunctionManageIdx.INSTANCE_DW);
    this.roomChanged();
    return true;
  }

  /** Updates the room. If the player is no longer in it, returns to the list of fortresses. */
  private roomChanged(): void {
    if (this.room) {
      this.update();
      this.scheduleSearch();
    } else {
      // Also closes the window that chooses heroes: it may be open for the battle in this room.
      ManageBasis.PanelManage.hidePanel(PanelManageIdx.HERO_TEAM_WND);
      this.closeWithPopups();
      openPanel(PanelManageIdx.INSTANCE_DW);
    }
  }

  /**
   * Searches for helpers while places are free, the next time after 5 to 15 seconds. A member who only assists in this
   * room does not search.
   */
  private scheduleSearch(): void {
    timer.clear(this, this.searchHelper);
    const hasFreePlace = !!this.room && this.room.aryPlayer.length < ROOM_PLACES;
    const onlyAssists = !this.isLeader && !!this.ownEntry?.isXZtag;
    if (hasFreePlace && !onlyAssists)
      timer.once(MIN_SEARCH_MS + Math.floor(Math.random() * SEARCH_SPREAD_MS), this, this.searchHelper);
  }

  private searchHelper(): void {
    if (!this.room) return;
    InstanceDWLogic.sendOrganizeSearchAssistPlayerReq(this.room.roomUID);
    this.scheduleSearch();
  }

  /** Redraws the room: its members, the enemy, and what the player can do here. */
  private update(): void {
    const { view, room, ownEntry } = this;
    const fortress = room && TemplateReader.getTemplateById(TemplateReader.FB_TEAM_WORD, room.passID);
    if (!fortress) return;
    const assists = !!ownEntry?.isXZtag;
    const hasWon = !!ownEntry?.state;
    view.setPage('c_key', this.passwordPage(room));
    view.setPage('c_invite', this.isLeader ? RolePage.LEADER : RolePage.MEMBER);
    // An assistant needs no attempt, so his attempts are not shown.
    view.setPage('c_battleType', assists);
    // In a room, each player can win only once.
    view.getChild('btn_combat').enabled = !hasWon;
    view.getChild('com_times').getChild('text_count').text = String(InstanceDWLogic.getSurplusCount());

    const card = view.getChild('com_item');
    showFortress(card, fortress, { power: powerIn(room, fortress) });
    card.setPage('c_btnShow', CardPlace.TEAM_ROOM);
    view.getChild('lst_content').numItems = ROOM_PLACES;
    this.showInvitations();
  }

  private passwordPage({ password }: InstanceDWRoomData): PasswordPage {
    if (!password) return PasswordPage.NONE;
    return this.isLeader ? PasswordPage.OWN : PasswordPage.OF_OTHER_LEADER;
  }

  /** Draws a place of the room: a member, or for a free place the buttons that invite other players. */
  private drawPlace(index: number, place: Place): void {
    const member = this.room?.aryPlayer[index];
    const isLeadersPlace = !!member && index === 0;
    place.name = `place_${index}`;
    place.setPage('c_empty', !member);
    place.setPage('c_success', pageOfMember(member));
    place.setPage('c_house', isLeadersPlace);

    const figure = place.getChild('lod_monster');
    const removeButton = place.getChild('btn_Kickout');
    const inviteWorldButton = place.getChild('btn_world_invite');
    const inviteLegionButton = place.getChild('btn_faction_invite');
    for (const child of [removeButton, figure, inviteWorldButton, inviteLegionButton]) child.offAll(this);
    // The leader can remove other members who have not won yet. Those who have won help him.
    removeButton.visible = !!member && this.isLeader && member.playerUID !== CharData.playerUid && !member.state;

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

  /** Updates the invitation buttons. Each chat accepts a new invitation only after some time. */
  private showInvitations(): void {
    const { m_data: data } = InstanceDWLogic.inst;
    if (!data?.ownRoom) return;
    const canChat = FunctionManage.inst.IsOpen(FunctionManageIdx.CHAT_USE);
    const members = data.ownRoom.aryPlayer.length;
    const list = this.view.getChild('lst_content');
    for (let index = 0; index < list.numChildren; index++) {
      const place: Place = list.rowAt(index)!;
      const isVisible = canChat && index >= members;
      showInvitation(place, 'world', isVisible, data.cdWorldTime);
      showInvitation(place, 'faction', isVisible, data.cdFactionTime);
    }
  }

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }

  private invite(channel: number): void {
    InstanceDWLogic.sendInvitation(channel);
    prompt(channel === WORLD_CHAT ? TO_WORLD_TEXT : TO_LEGION_TEXT);
  }

  private askPlayer(content: string, onConfirm: () => void): void {
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      PanelId: PanelManageIdx.INSTANCE_DW_TEAM,
      content,
      okHandler: Callback.of(null, onConfirm),
    });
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

  private leaveRoom(): void {
    this.askPlayer(TemplateReader.getLanguageById(LEAVE_TEXT), () =>
      // The room may have closed before the player has answered.
      this.room ? InstanceDWLogic.sendExitRoom() : this.roomChanged(),
    );
  }

  /** Opens the team window for the fight against the enemy. Asks a player who is alone in the room first. */
  private fight(): void {
    const { room } = this;
    const fortress = room && TemplateReader.getTemplateById(TemplateReader.FB_TEAM_WORD, room.passID);
    if (!fortress) return;
    const setUp = () =>
      setUpFight({
        type: BATTLE_TYPE,
        instId: fortress.id,
        power: powerIn(room, fortress),
        params: String(room.roomUID),
      });
    const isAlone = room.aryPlayer.length === 1;
    if (isAlone) this.askPlayer(TemplateReader.getLanguageById(ALONE_TEXT), setUp);
    else setUp();
  }

  override onHide(): void {
    timer.clear(this, this.searchHelper);
    super.onHide();
  }

  private get room() {
    return InstanceDWLogic.inst.m_data?.ownRoom ?? null;
  }

  /** The player himself as a member of the room. */
  private get ownEntry(): InstanceDWRoomPlayerData | undefined {
    return this.room?.aryPlayer.find(({ playerUID }) => playerUID === CharData.playerUid);
  }

  private get isLeader(): boolean {
    return this.room?.aryPlayer[0]?.playerUID === CharData.playerUid;
  }
}

function pageOfMember(member: InstanceDWRoomPlayerData | undefined): MemberPage {
  if (member?.isXZtag) return MemberPage.ASSISTS;
  return member?.state ? MemberPage.HAS_WON : MemberPage.PREPARES;
}

/** Power of the enemy, reduced for each player in the room who has already won. */
function powerIn({ aryPlayer }: InstanceDWRoomData, fortress: FortressRow): number {
  const winners = aryPlayer.filter(({ state: hasWon }) => hasWon).length;
  return bossPower(fortress.power_show, winners, Number(TemplateReader.getGameConfig(Setting.POWER_CUT_PER_HELPER)));
}

/**
 * Shows the button that invites players to a free place, by the world chat or the legion chat. A text says how long the
 * player has to wait until the next invitation, which is possible from `allowedAt` (in server seconds), or that he has
 * no legion.
 */
function showInvitation(place: Place, chat: 'world' | 'faction', isVisible: boolean, allowedAt: number): void {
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
