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
import { type PassRow, setUpAssaultTeam, showPass } from './assaultCard';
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
const ASSISTS = 2;
const KEY_NONE = 0;
const KEY_OF_OTHER = 1;
const KEY_OWN = 2;
const MIN_SEARCH_MS = 5000;
const SEARCH_SPREAD_MS = 10_000;

type Place = UiOf<'FuBen/ChapterTeamRoom.lst_content_item'>;

/** Power of the enemy, reduced for each player in the room who has already won. */
function powerIn({ aryPlayer }: InstanceDWRoomData, pass: PassRow): number {
  const helpers = aryPlayer.filter(({ state }) => state).length;
  return bossPower(pass.power_show, helpers, Number(TemplateReader.getGameConfig(Setting.POWER_CUT_PER_HELPER)));
}

/** Room of a team: its players, the enemy, and invitations for free places. */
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

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }

  private get room() {
    return InstanceDWLogic.inst.m_data?.ownRoom ?? null;
  }

  private get ownEntry(): InstanceDWRoomPlayerData | undefined {
    return this.room?.aryPlayer.find(({ playerUID }) => playerUID === CharData.playerUid);
  }

  private get isOwner(): boolean {
    return this.room?.aryPlayer[0]?.playerUID === CharData.playerUid;
  }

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

  override onHide(): void {
    timer.clear(this, this.searchHelper);
    super.onHide();
  }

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

  /** Searches for helpers while places are free. A player who only assists in this room does not search. */
  private scheduleSearch(): void {
    timer.clear(this, this.searchHelper);
    if (this.room && this.room.aryPlayer.length < ROOM_PLACES && (this.isOwner || !this.ownEntry?.isXZtag))
      timer.once(MIN_SEARCH_MS + Math.floor(Math.random() * SEARCH_SPREAD_MS), this, this.searchHelper);
  }

  private searchHelper(): void {
    if (!this.room) return;
    InstanceDWLogic.sendOrganizeSearchAssistPlayerReq(this.room.roomUID);
    this.scheduleSearch();
  }

  private update(): void {
    const { view, room } = this;
    const pass = room && TemplateReader.getTemplateById(TemplateReader.FB_TEAM_WORD, room.passID);
    if (!pass) return;
    view.setPage('c_key', !room.password ? KEY_NONE : this.isOwner ? KEY_OWN : KEY_OF_OTHER);
    view.setPage('c_invite', this.isOwner ? 0 : 1);
    view.setPage('c_battleType', this.ownEntry?.isXZtag ? 1 : 0);
    // A player who has won in this room cannot fight there again.
    view.getChild('btn_combat').enabled = !this.ownEntry?.state;
    view.getChild('com_times').getChild('text_count').text = String(InstanceDWLogic.getSurplusCount());
    const card = view.getChild('com_item');
    showPass(card, pass, powerIn(room, pass));
    card.setPage('c_btnShow', 1);
    view.getChild('lst_content').numItems = ROOM_PLACES;
    this.showInvitations();
  }

  private drawPlace(index: number, place: Place): void {
    const player = this.room?.aryPlayer[index];
    const figure = place.getChild('lod_monster');
    place.name = `place_${index}`;
    place.setPage('c_empty', player ? 0 : 1);
    place.setPage('c_success', player?.isXZtag ? ASSISTS : (player?.state ?? 0));
    place.setPage('c_house', player && !index ? 1 : 0);
    const kick = place.getChild('btn_Kickout');
    const world = place.getChild('btn_world_invite');
    const legion = place.getChild('btn_faction_invite');
    for (const child of [kick, figure, world, legion]) child.offAll(this);
    kick.visible = !!player && this.isOwner && player.playerUID !== CharData.playerUid && !player.state;
    if (!player) {
      clearHeroPortrait(figure);
      world.onClick(this, this.invite, [WORLD_CHAT]);
      legion.onClick(this, this.invite, [LEGION_CHAT]);
      return;
    }
    ComFunConfig.createHeroSpineAni(figure, null, player.strPlayerHead.split(':')[0]);
    place.getChild('text_name').text = player.name;
    place.getChild('text_lv').text = String(player.lv);
    place.getChild('com_power').getChild('text_power').text = ComFunConfig.frameValue2(player.power);
    kick.onClick(this, this.kick, [player]);
    figure.onClick(this, () => openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid: player.playerUID }));
  }

  /** Updates the invitation buttons. Each chat accepts a new invitation only after some time. */
  private showInvitations(): void {
    const { m_data: data } = InstanceDWLogic.inst;
    if (!data?.ownRoom) return;
    const mayChat = FunctionManage.inst.IsOpen(FunctionManageIdx.CHAT_USE);
    const secondsToWait = { world: data.cdWorldTime - CharData.time, faction: data.cdFactionTime - CharData.time };
    const list = this.view.getChild('lst_content');
    for (let index = 0; index < list.numChildren; index++) {
      const place: Place = list.rowAt(index)!;
      const isFree = mayChat && index >= data.ownRoom!.aryPlayer.length;
      for (const to of ['world', 'faction'] as const) {
        const button = place.getChild(`btn_${to}_invite`);
        const text = place.getChild(`text_cd_${to}`);
        const lacksLegion = to === 'faction' && !LegionData.isHaveLegion();
        button.visible = isFree;
        button.enabled = secondsToWait[to] <= 0 && !lacksLegion;
        text.visible = isFree && !button.enabled;
        text.text = lacksLegion
          ? TemplateReader.getLanguageById(Text.NO_LEGION)
          : ComFunConfig.frameTimeFM(Math.max(Math.ceil(secondsToWait[to]), 0));
      }
    }
  }

  private invite(channel: number): void {
    InstanceDWLogic.sendInvitation(channel);
    prompt(channel === WORLD_CHAT ? TO_WORLD_TEXT : TO_LEGION_TEXT);
  }

  private askPlayer(content: string, then: () => void): void {
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      PanelId: PanelManageIdx.INSTANCE_DW_TEAM,
      content,
      okHandler: Callback.of(null, then),
    });
  }

  private kick({ name, playerUID }: InstanceDWRoomPlayerData): void {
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
      this.room ? InstanceDWLogic.sendExitRoom() : this.roomChanged(),
    );
  }

  private fight(): void {
    const { room } = this;
    const pass = room && TemplateReader.getTemplateById(TemplateReader.FB_TEAM_WORD, room.passID);
    if (!pass) return;
    const startFight = () =>
      setUpFight({ type: BATTLE_TYPE, instId: pass.id, power: powerIn(room, pass), params: String(room.roomUID) });
    if (room.aryPlayer.length === 1) this.askPlayer(TemplateReader.getLanguageById(ALONE_TEXT), startFight);
    else startFight();
  }
}
