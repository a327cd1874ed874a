import { BattleType } from '../../core/BattleType';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameConfig } from '../../core/GameConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { Lesson } from '../../core/Lesson';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Setting } from '../../core/settings';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader, type RowOf } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import { CharData } from '../../player/CharData';
import { CampaginLogic } from '../CampaginLogic';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleData } from '../sim/BattleData';
import { PlayType } from '../sim/states';
import type { BattlePlayControl } from '../sim/types';
import { BattleBuffText } from './BattleBuffText';
import { BattleLoadManage } from './BattleLoadManage';
import type { BattleScene } from './BattleScene';
import { BattleTextPlay } from './BattleTextPlay';
import { BattleViewConfig } from './BattleViewConfig';
import { BattleZhangu } from './BattleZhangu';
import { MountSkillPlay } from './MountSkillPlay';
import { scaledMs } from './scaledMs';
import { TeamSkillPlay } from './TeamSkillPlay';
import { BattleEvents } from './BattleEvents';

type TalkLine = RowOf<typeof TemplateReader.CONVERSATION>;

const TUTORIAL_TALK_GROUP = 11;
const HERO_SHOW_SECONDS = Setting.HERO_SHOW_SECONDS;
/**
 * Milliseconds in which a tap does not skip the battle after the window with the enemy's leader has closed by itself:
 * the tap may have been meant for that window.
 */
const LATE_TAP_MS = 1500;
const LOSE_GUIDE_SETTING = 105018;
enum Talk {
  BEFORE_FIGHT = 1,
  AFTER_VICTORY,
}

/**
 * Shows a battle: its beginning, the change of its waves and its end. `BattleEvents` shows what happens in between. Most
 * steps are animations, and the end of each calls the next step:
 *
 * - **Beginning:** `start` lets the units run in (`playRunIn`). A dialogue (`talkBegin`), the card of the enemy's leader
 *   (`playHeroShow`), the opening animation (`playBeginAni`) and the war drums (`playZhangu`) follow. Then
 *   `continueBattle` starts the fight.
 * - **Next wave:** after `playBattleEnd`, clouds cover the screen (`showNewRoundMask`). Behind them, the scene calls
 *   `nextRoundInit`. When they have gone, it calls `playRunIn`, and a dialogue and the war drums follow again.
 * - **End:** after `playBattleEnd`, `playWin` shows the victory animation and lets the battle report its result. When the
 *   server has replied (`battleEndServer`) and the animation has ended (`playWinEnd`), `talkEnd` shows a last dialogue,
 *   and `openResultPanel` the result.
 */
export class BattlePlayControler extends BattleEvents implements BattlePlayControl {
  private static instance: BattlePlayControler | null = null;

  scene!: BattleScene;
  /**
   * Callback that continues the battle after its opening, the end of a wave or the end of the battle has been shown.
   */
  preEndHandler: (() => void) | null = null;
  zhanguPlay: BattleZhangu | null = null;
  /** The lines of the current dialogue, and the next one. */
  conversationArr: readonly TalkLine[] | null = [];
  conversationIndex = 0;
  /** Whether the player has seen the dialogues of this battle already. */
  notalk = false;
  /** Whether clouds cover the screen between two waves. */
  switching = false;
  /** Whether the victory animation has ended, and whether the result window was opened. */
  playWinEndFlag = false;
  openPanel = false;

  static get inst(): BattlePlayControler {
    return (BattlePlayControler.instance ??= new BattlePlayControler());
  }

  // Beginning of a battle

  /** Shows the opening of a battle: units run in, a dialogue follows, and then `handler` starts the fight. */
  start(battle: BattleData, handler: () => void): void {
    this.playWinEndFlag = false;
    this.openPanel = false;
    this.playActionArr = [];
    this.data = battle;
    this.ui.init(this.scene, battle);
    // `CampaginLogic` ends such a battle itself, without calling `handler`.
    const showsOnlyResult = CampaginLogic.jump;
    if (showsOnlyResult) return;
    this.stage.init(battle);
    const warDrum = (this.zhanguPlay ??= new BattleZhangu());
    warDrum.init(this.stage.unitLayer, battle, this.stage);
    warDrum.zhanguInit();
    this.preEndHandler = handler;
    // The player has already seen the dialogues of a battle that he has won before.
    this.notalk = wasWonBefore(battle);
    this.playRunIn();
    BattleLoadManage.inst.load(battle);
  }

  /** At the start of a wave, the side with new units runs onto the field. Then its dialogue follows. */
  playRunIn(isFirstWave = true): void {
    const battle = this.data;
    if (!battle) return;
    const isAttackerRunning = battle.addIsAtk;
    const runMs = Math.floor(this.stage.startRun(isAttackerRunning) / BattleConfig.PLAY_SPEED_NOW);
    const pauseBeforeTalk = BattleConfig.BATTLE_BEGIN_BEFORE_MV;
    timer.once(runMs + pauseBeforeTalk, this, this.runInEnd, [isFirstWave]);
    this.conversationIndex = 0;
    this.loadTalk(talkGroupOf(battle, isFirstWave));
  }

  private loadTalk(group: number): void {
    this.conversationArr = group ? TemplateReader.getTemplateArray(TemplateReader.CONVERSATION, { gp: group }) : [];
  }

  private runInEnd(isFirstWave: boolean): void {
    this.stage.runInEnd();
    this.switching = false;
    this.talkBegin(Talk.BEFORE_FIGHT, isFirstWave);
  }

  /**
   * Shows the next line of a dialogue, and after the last one continues the battle. When the player taps, the panel
   * calls this method again.
   */
  private talkBegin(talk: Talk, isFirstWave: boolean): void {
    const { PanelManage } = ManageBasis;
    const { notalk: skipsDialogue, conversationArr: lines } = this;
    const line = skipsDialogue ? undefined : lines?.[this.conversationIndex];
    if (line) {
      this.conversationIndex++;
      const record = PanelManage.getPanelUIParam(PanelManageIdx.GUIDE_DIALOG_TALK)!;
      const tapped = Callback.of(this, this.talkBegin, [talk, isFirstWave]);
      Object.assign(record, { ...speechOf(line), maskAlpha: 0.5, cb_BattleCtrl: tapped });
      const shown = null;
      const closesOpenPanel = false;
      PanelManage.showPanel(PanelManageIdx.GUIDE_DIALOG_TALK, record, shown, closesOpenPanel, closesOpenPanel);
      return;
    }

    this.conversationIndex = 0;
    PanelManage.hidePanel(PanelManageIdx.GUIDE_DIALOG_TALK);
    if (talk === Talk.AFTER_VICTORY) {
      this.openResultPanel();
      return;
    }
    ManageBasis.PlayerLogic.sendPlayerLogPanel('sd-战斗场景-喊话结束播放开场动画');
    // The enemy's leader and the opening animation are shown only once in a battle.
    if (isFirstWave) this.playHeroShow();
    else this.playZhangu();
  }

  /**
   * Introduces the enemy's leader for some seconds, if the campaign battle has one to introduce (`cardshow`). Then the
   * opening animation follows.
   */
  private playHeroShow(): void {
    const { type, defBaseNow } = this.data!;
    const { cardshow, icon: heroID } = defBaseNow;
    const isKnown = !!TemplateReader.getTemplateById(TemplateReader.HERO, heroID);
    const hasIntroduction = type === BattleType.COMBAT_TYPE_ZX && cardshow === 1 && isKnown;
    if (!hasIntroduction) {
      this.playBeginAni();
      return;
    }
    openPanel(PanelManageIdx.BATTLE_HERO_SHOW, { heroID, playCtrl: this });
    const seconds = Number(TemplateReader.getTemplateById(TemplateReader.GAMECONFIG, HERO_SHOW_SECONDS)?.data) || 3;
    timer.once(seconds * 1000, this, this.endHeroShow);
  }

  /**
   * Closes the window with the enemy's leader. While its opening animation runs it cannot close: then this method tries
   * again 200 ms later.
   */
  private endHeroShow(): void {
    const { PanelManage } = ManageBasis;
    this.ui.skipFrom = timer.now + LATE_TAP_MS;
    PanelManage.getPanelById(PanelManageIdx.BATTLE_HERO_SHOW, false)?.closeInterfaceAndRestore();
    if (PanelManage.IsPanelShow(PanelManageIdx.BATTLE_HERO_SHOW)) timer.once(200, this, this.endHeroShow);
  }

  playBeginAni(): void {
    timer.clear(this, this.endHeroShow);
    if (this.data) this.ui.opening.playBeginAni(Callback.of(this, this.playZhangu));
  }

  private playZhangu(): void {
    this.zhanguPlay?.playZhangu();
    this.playZhanguAniEnd();
  }

  private playZhanguAniEnd(): void {
    this.continueBattle();
    this.ui.playZhanguEnd();
  }

  private continueBattle(): void {
    const handler = this.preEndHandler;
    this.preEndHandler = null;
    handler?.();
  }

  // End of a wave or of the battle

  /**
   * Called at the end of a wave or of the battle. `quickEnd`: the player has skipped the rest. `done` starts the next
   * wave or reports the result.
   */
  playBattleEnd(quickEnd: boolean, newWave: boolean, done: () => void): void {
    this.battleEndPreDeal1();
    this.preEndHandler = done;
    if (!quickEnd) timer.once(scaledMs(BattleConfig.END_DATA_TO_PLAY_TIME), this, this.playBattleRoundEnd, [newWave]);
    else if (newWave) this.continueBattle();
    else this.playWin();
  }

  /** Stops what is still being shown when a wave ends. Summoned units do not survive it. */
  private battleEndPreDeal1(): void {
    for (const hit of this.playActionArr) hit.cleanTime();
    this.playActionArr = [];
    for (const ani of this.stage.totalDisArr) {
      const unit = ani.data;
      if (!ani.alive || !unit) continue;
      if (unit.isSummon) {
        unit.hpchange(-unit.hp);
        ani.hpbarUpdate();
        this.playDie(ani);
      } else if (!ani.isAtking) ani.behavior = BattleConfig.UNIT_BEHAVIOR_STAND;
    }
    TeamSkillPlay.stop();
  }

  private battleEndPreDeal2(): void {
    this.stage.playRoundEnd();
    this.ui.playRoundEnd();
  }

  private playBattleRoundEnd(newWave: boolean): void {
    this.battleEndPreDeal2();
    if (newWave) this.showNewRoundMask();
    else this.playWin();
  }

  showNewRoundMask(): void {
    this.switching = true;
    this.scene.switchMaskShow(true);
  }

  /** Prepares the next wave. Called while clouds cover the screen between two waves. */
  nextRoundInit(): void {
    if (!this.data) return;
    this.zhanguPlay?.init(this.stage.unitLayer, this.data, this.stage);
    this.zhanguPlay?.zhanguInit();
    this.stage.initAddUnits();
    this.ui.refreshUI();
  }

  /** Lets the battle report its result, and shows the victory animation meanwhile. */
  private playWin(): void {
    timer.clear(this, this.playBattleRoundEnd);
    this.continueBattle();
    this.ui.battleEnd();
    this.stage.playWin();
    timer.once(scaledMs(BattleConfig.WIN_SHOW_TIME), this, this.playWinEnd);
  }

  private playWinEnd(): void {
    this.playWinEndFlag = true;
    // If the server's reply has not arrived yet, `battleEndServer` continues.
    if (this.data?.rewardGet) this.talkEnd();
    BattleBuffText.cleanAll();
    MountSkillPlay.clearAll();
  }

  /** Called when the server's reply has arrived: shows the result now, or after the victory animation. */
  battleEndServer(decode = false): void {
    if (!this.playWinEndFlag && !decode) timer.once(BattleConfig.END_PANEL_FORCE_TIME, this, this.talkEnd);
    else this.talkEnd();
  }

  /** After some victories, a dialogue follows. Then, or at once, the result is shown. */
  private talkEnd(): void {
    timer.clear(this, this.talkEnd);
    const battle = this.data;
    if (!battle) return;
    const hasWon = battle.playType === PlayType.FIGHT && battle.star > 0;
    const { notalk: hasSeenDialogues } = this;
    const dialogue = hasWon && !hasSeenDialogues ? dialogueAfterVictory(battle) : 0;
    if (!dialogue) {
      this.openResultPanel();
      return;
    }
    this.conversationIndex = 0;
    this.loadTalk(dialogue);
    const isFirstWave = false;
    this.talkBegin(Talk.AFTER_VICTORY, isFirstWave);
  }

  /** Opens the victory or the defeat window, once for each battle. */
  private openResultPanel(): void {
    const battle = this.data;
    if (!battle) return;
    this.ui.refresh();
    const wasOpened = this.openPanel;
    if (wasOpened) return;
    this.openPanel = true;
    // Portraits, clock, health bars and names would show through the window.
    this.ui.visible = this.stage.midLayer.visible = false;
    // Reveals the reward cards if their window is open.
    GameEventManager.event(GameEventType.BEGION_TURN_OVER);
    const hasAttackerWon = battle.star > 0;
    const isPlayerDefender = BattleViewConfig.REVERSE;
    if (hasAttackerWon !== isPlayerDefender) openPanel(PanelManageIdx.BATTLE_WIN, { data: battle });
    else openPanel(PanelManageIdx.BATTLE_LOSE, { data: battle }, Callback.of(this, this.loseGuide, [battle]));
  }

  /** After a new player's first defeat in the campaign, the tutorial shows how to become stronger. */
  private loseGuide(battle: BattleData): void {
    const map = ManageBasis.classes.WorldMapData;
    if (!map) return;
    const isCampaign = battle.type === BattleType.COMBAT_TYPE_ZX && battle.playType !== PlayType.WATCH;
    const isFirstDefeat = !map.instLoseTimes;
    const canBeginLesson = !SysGameConfig.GUIDE_ONGOING && GameConfig.guideValid;
    if (isCampaign && isFirstDefeat && canBeginLesson) startDefeatLesson();
    map.instLoseTimes++;
  }

  jumpBattleToEnd(): void {
    this.zhanguPlay?.stopZhangu();
    TeamSkillPlay.stop();
  }

  /** Removes everything that belongs to the last battle, because the next one uses the same instance. */
  clean(): void {
    for (const hit of this.playActionArr) hit.clean();
    this.playActionArr = [];
    this.conversationArr = null;
    this.data = null;
    this.preEndHandler = null;
    this.switching = false;
    this.zhanguPlay?.clean();
    MountSkillPlay.clearAll();
    BattleBuffText.cleanAll();
    BattleTextPlay.deleteAll();
    timer.clearAll(this);
  }
}

/** Whether the player has already won this campaign battle, and so has seen its dialogues. */
const wasWonBefore = ({ type, instId }: BattleData): boolean =>
  type === BattleType.COMBAT_TYPE_ZX && !!ManageBasis.classes.WorldMapData.getIsClearanceByInstanceID(instId);

/** What the dialogue panel shows for a line. The hero -1 is the player himself. */
const speechOf = ({ pos, hero, lang, name }: TalkLine) => ({
  side: pos,
  heroid: hero === -1 ? CharData.getHeadId : hero,
  talk: lang,
  name,
});

/** Starts the lesson about stronger heroes, unless the player has already got too far in the game for it. */
function startDefeatLesson(): void {
  const limits = TemplateReader.getTemplateById(TemplateReader.GAMECONFIG, LOSE_GUIDE_SETTING)?.data ?? '0,0,0';
  const [levelLimit, cityLimit, starLesson] = limits.split(',').map(Number);
  const isNewPlayer = CharData.lv < levelLimit && ManageBasis.classes.WorldMapData.getMaxCityId() < cityLimit;
  if (!isNewPlayer) return;
  const hasHeroStars = FunctionManage.inst.IsOpen(FunctionManageIdx.HERO_ASCEND_STAR);
  ManageBasis.GuideMain.RunGuide(hasHeroStars ? starLesson : Lesson.FIRST_DEFEAT);
}

/** Id of the dialogue that follows a victory in the campaign or over a hero of the world map, or 0. */
function dialogueAfterVictory({ type, instId }: BattleData): number {
  const tables: Record<number, typeof TemplateReader.FBCITY | typeof TemplateReader.FBCITYHERO> = {
    [BattleType.COMBAT_TYPE_ZX]: TemplateReader.FBCITY,
    [BattleType.COMBAT_TYPE_YXZ]: TemplateReader.FBCITYHERO,
  };
  const table = tables[type];
  return table ? Number(TemplateReader.getTemplateById(table, instId)?.lan_2) || 0 : 0;
}

/** The dialogue with which a wave begins. */
function talkGroupOf(battle: BattleData, isFirstWave: boolean): number {
  if (battle.playType === PlayType.TUTORIAL) return TUTORIAL_TALK_GROUP;
  // In the first wave the attackers speak, whichever side runs in. Later it is the side with new units.
  const doAttackersSpeak = isFirstWave || battle.addIsAtk;
  return doAttackersSpeak ? battle.atkBaseNow.lanId : battle.defBaseNow.lanId;
}
