import { BattleType } from '../../core/BattleType';
import type { ComPublicData } from '../../core/ComPublicData';
import { explain } from '../../core/explain';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { showChallengeButton } from '../challengeTasks/challengeButton';
import { buyAttempts, setUpFight } from '../instanceFight';
import { setUpAssaultTeam, type FortressRow, showFortress, CardPlace } from './assaultCard';
import { bossPower, ROOM_PLACES } from './assaultRules';
import { InstanceDWLogic } from './InstanceDWLogic';
import { PasswordUse } from './InstanceDWPasswordParam';
import { RoomPlaces } from './RoomPlaces';
import { isLeader, ownEntryIn, type InstanceDWRoomData } from './rooms';

const BATTLE_TYPE = BattleType.COMBAT_TYPE_FB_DW;
const HELP_TEXT = 905002;
const LEAVE_TEXT = 905026;
const ALONE_TEXT = 905028;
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

/**
 * The player's room in the joint assaults: its players (`RoomPlaces`) and the enemy. Each player fights the enemy
 * alone, and a victory weakens it for the others. `roomChanged` updates the window after each change of the room, and
 * closes it when the player is out. Meanwhile, the room searches for helpers every few seconds (`scheduleSearch`).
 */
export class InstanceDWTeam extends QF_Dialog<'FuBen/ChapterTeamRoom'> {
  private readonly places: RoomPlaces;

  constructor() {
    super('FuBen/ChapterTeamRoom');
    const { view } = this;
    this.places = new RoomPlaces(view.getChild('lst_content'));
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

  private get room() {
    return InstanceDWLogic.ownRoom;
  }

  /** Shows the player's room. Without one, opens the list of fortresses instead. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    if (!this.room) {
      openPanel(PanelManageIdx.INSTANCE_DW);
      return false;
    }
    super.onDisplay(record);
    GameEventManager.on(GameEventType.INSTANCE_DW_UPDATE, this, this.roomChanged);
    GameEventManager.on(GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE, this, this.update);
    // Each chat accepts a new invitation only after some time.
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, () => this.places.updateInvitations());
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
    const { room } = this;
    timer.clear(this, this.searchHelper);
    const hasFreePlace = !!room && room.aryPlayer.length < ROOM_PLACES;
    const onlyAssists = !isLeader(room) && !!ownEntryIn(room)?.isXZtag;
    if (hasFreePlace && !onlyAssists)
      timer.once(MIN_SEARCH_MS + Math.floor(Math.random() * SEARCH_SPREAD_MS), this, this.searchHelper);
  }

  private searchHelper(): void {
    if (!this.room) return;
    InstanceDWLogic.sendOrganizeSearchAssistPlayerReq(this.room.roomUID);
    this.scheduleSearch();
  }

  /** Shows the players, the enemy, and what this player can do here. */
  private update(): void {
    const { view, room } = this;
    const fortress = room && fortressOf(room);
    if (!fortress) return;
    const isOwnRoom = isLeader(room);
    const ownEntry = ownEntryIn(room);
    const assists = !!ownEntry?.isXZtag;
    const hasWon = !!ownEntry?.state;
    const lockPage = isOwnRoom ? PasswordPage.OWN : PasswordPage.OF_OTHER_LEADER;
    view.setPage('c_key', room.password ? lockPage : PasswordPage.NONE);
    view.setPage('c_invite', isOwnRoom ? RolePage.LEADER : RolePage.MEMBER);
    // An assistant needs no attempt, so his attempts are not shown.
    view.setPage('c_battleType', assists);
    // In a room, each player can win only once.
    view.getChild('btn_combat').enabled = !hasWon;
    view.getChild('com_times').getChild('text_count').text = String(InstanceDWLogic.getSurplusCount());

    const card = view.getChild('com_item');
    showFortress(card, fortress, { power: powerIn(room, fortress) });
    card.setPage('c_btnShow', CardPlace.TEAM_ROOM);
    this.places.update();
  }

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }

  private leaveRoom(): void {
    askPlayer(TemplateReader.getLanguageById(LEAVE_TEXT), () =>
      // The room may have closed before the player has answered.
      this.room ? InstanceDWLogic.sendExitRoom() : this.roomChanged(),
    );
  }

  /** Opens the team window for the fight against the enemy. Asks a player who is alone in the room first. */
  private fight(): void {
    const { room } = this;
    const fortress = room && fortressOf(room);
    if (!fortress) return;
    const setUp = () =>
      setUpFight({
        type: BATTLE_TYPE,
        instId: fortress.id,
        power: powerIn(room, fortress),
        params: String(room.roomUID),
      });
    const isAlone = room.aryPlayer.length === 1;
    if (isAlone) askPlayer(TemplateReader.getLanguageById(ALONE_TEXT), setUp);
    else setUp();
  }

  override onHide(): void {
    timer.clear(this, this.searchHelper);
    super.onHide();
  }
}

/** Asks the player a question, and calls `onConfirm` if he agrees. */
function askPlayer(content: string, onConfirm: () => void): void {
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.QUESTION,
    PanelId: PanelManageIdx.INSTANCE_DW_TEAM,
    content,
    okHandler: Callback.of(null, onConfirm),
  });
}

/** The fortress that the players of a room attack. */
const fortressOf = ({ passID }: InstanceDWRoomData) =>
  TemplateReader.getTemplateById(TemplateReader.FB_TEAM_WORD, passID);

/** Power of the enemy, reduced for each player in the room who has already won. */
function powerIn({ aryPlayer }: InstanceDWRoomData, fortress: FortressRow): number {
  const winners = aryPlayer.filter(({ state: hasWon }) => hasWon).length;
  return bossPower(fortress.power_show, winners, Number(TemplateReader.getGameConfig(Setting.POWER_CUT_PER_HELPER)));
}
