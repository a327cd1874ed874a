import type { Container } from 'pixi.js';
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
import { BattleBuffConfig } from '../sim/BattleBuffConfig';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleData } from '../sim/BattleData';
import type { BattleMountData } from '../sim/BattleMountData';
import type { BattleProcessControler } from '../sim/BattleProcessControler';
import { BattleSkillConfig } from '../sim/BattleSkillConfig';
import type { BattleSkillData } from '../sim/BattleSkillData';
import type { BattleUnitData } from '../sim/BattleUnitData';
import type { BuffPlayData } from '../sim/BuffPlayData';
import type { SkillPlayData } from '../sim/SkillPlayData';
import type { SkillProcData } from '../sim/SkillProcData';
import { PlayType } from '../sim/states';
import type { BattlePlayControl } from '../sim/types';
import { type BattleAniBase, DieState, type EffectLayers } from './BattleAniBase';
import { BattleBuffText } from './BattleBuffText';
import { BattleEffectPlay } from './BattleEffectPlay';
import { BattleLoadManage } from './BattleLoadManage';
import type { BattleScene } from './BattleScene';
import { BattleSkillFall } from './BattleSkillFall';
import { BattleSkillName } from './BattleSkillName';
import type { BattleStage } from './BattleStage';
import { BattleText } from './BattleText';
import { BattleTextPlay } from './BattleTextPlay';
import type { BattleUI } from './BattleUI';
import { BattleViewConfig } from './BattleViewConfig';
import { playCry } from './battleSounds';
import { BattleZhangu } from './BattleZhangu';
import { MountSkillPlay } from './MountSkillPlay';
import { scaledMs } from './scaledMs';
import { isOnLeft } from './sides';
import { SkillPlayAction } from './SkillPlayAction';
import { SkillPlayEffAction } from './SkillPlayEffAction';
import { TeamSkillPlay } from './TeamSkillPlay';

type TalkLine = RowOf<typeof TemplateReader.CONVERSATION>;

const { UNIT_TYPE_HERO, UNIT_TYPE_SOLDIER, UNIT_TYPE_MOUNT } = BattleConfig;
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
const ACTIONS_WITHOUT_DISPLAY = ['skillatk', 'move', 'moveround', 'posexchange'];
/** `judge` of skills that need full morale. */
const POWER = 'power';

/** Shows the events that the battle reports, and controls the display of its beginning, its waves and its end. */
export class BattlePlayControler implements BattlePlayControl {
  private static instance: BattlePlayControler | null = null;

  stage!: BattleStage;
  ui!: BattleUI;
  scene!: BattleScene;
  data: BattleData | null = null;
  /**
   * Callback that continues the battle after its opening, the end of a wave or the end of the battle has been shown.
   */
  preEndHandler: (() => void) | null = null;
  zhanguPlay: BattleZhangu | null = null;
  private playActionArr: SkillPlayEffAction[] = [];
  conversationArr: readonly TalkLine[] | null = [];
  conversationIndex = 0;
  notalk = false;
  switching = false;
  playWinEndFlag = false;
  openPanel = false;
  teamPause = false;

  static get inst(): BattlePlayControler {
    return (BattlePlayControler.instance ??= new BattlePlayControler());
  }

  // Beginning of a battle

  /** Shows the opening of a battle: units run in, a dialogue follows, and then `handler` starts the fight. */
  start(battle: BattleData, handler: () => void): void {
    // Neither the victory animation has ended nor the result window been opened.
    this.playWinEndFlag = false;
    this.openPanel = false;
    this.playActionArr = [];
    this.data = battle;
    this.ui.init(this.scene, battle);
    // `CampaginLogic` ends such a battle itself, without calling `handler`.
    const showsOnlyResult = CampaginLogic.jump;
    if (showsOnlyResult) return;
    this.stage.init(battle);
    this.initWarDrum(battle);
    this.preEndHandler = handler;
    // The player has already seen the dialogues of a battle that he has won before.
    this.notalk = wasWonBefore(battle);
    this.playRunIn();
    BattleLoadManage.inst.load(battle);
  }

  private initWarDrum(battle: BattleData): void {
    const warDrum = (this.zhanguPlay ??= new BattleZhangu());
    warDrum.init(this.stage.unitLayer, battle, this.stage);
    warDrum.zhanguInit();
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
    const { notalk: skipsDialogue, conversationArr: lines } = this;
    const line = skipsDialogue ? undefined : lines?.[this.conversationIndex];
    if (line) {
      this.conversationIndex++;
      this.showLine(line, Callback.of(this, this.talkBegin, [talk, isFirstWave]));
      return;
    }
    this.conversationIndex = 0;
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.GUIDE_DIALOG_TALK);
    this.continueAfterTalk(talk, isFirstWave);
  }

  /** Shows a line in the dialogue panel. If the panel is already open, it stays open. */
  private showLine(line: TalkLine, tapped: Callback): void {
    const { PanelManage } = ManageBasis;
    const record = PanelManage.getPanelUIParam(PanelManageIdx.GUIDE_DIALOG_TALK)!;
    Object.assign(record, { ...speechOf(line), maskAlpha: 0.5, cb_BattleCtrl: tapped });
    const shown = null;
    const closesOpenPanel = false;
    PanelManage.showPanel(PanelManageIdx.GUIDE_DIALOG_TALK, record, shown, closesOpenPanel, closesOpenPanel);
  }

  private continueAfterTalk(talk: Talk, isFirstWave: boolean): void {
    if (talk === Talk.AFTER_VICTORY) {
      this.openResultPanel();
      return;
    }
    ManageBasis.PlayerLogic.sendPlayerLogPanel('sd-战斗场景-喊话结束播放开场动画');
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
    if (this.data) this.ui.playBeginAni(Callback.of(this, this.playZhangu));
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

  // Events of the battle

  rush(): void {
    this.stage.rush();
  }

  rushEnd(): void {
    this.stage.rushEnd();
  }

  syncPoint(): void {
    timer.callLater(this.stage, this.stage.syncPoint);
  }

  refreshSec(_steps: number): void {
    this.ui.refresh();
    this.stage.refresh();
  }

  playDieByIndex(index: string): void {
    this.ui.refresh();
    const ani = this.stage.getUnitByIndex(index);
    // The battle calls this method in every step for each dead unit, but the death is shown only once.
    if (!ani || ani.dieState !== DieState.NONE) return;
    ani.hpbarUpdate();
    this.playDie(ani);
  }

  /** Shows that a unit prepares its power skill. The player hears the battle cries of his own heroes only. */
  playPowerSkillPre(unit: BattleUnitData, skill: BattleSkillData): void {
    const ani = this.stage.getUnitByUnic(unit.uni_c);
    if (!ani) return;
    ani.doPowerSkillPre();
    const isHero = unit.type === UNIT_TYPE_HERO;
    if (isHero && isOnLeft(unit.isAtt)) playCry(unit.defId);
    if (isHero) BattleSkillName.play(this.stage.midLayer, skill.name, ani.x, ani.nameTop, unit);
    BattleEffectPlay.playEffect(BattleConfig.EFF_P_SKILL_PRE, this.stage.effPair, ani.x, ani.y, unit.height);
  }

  /** Shows that a unit casts a skill. Its hits are shown when they land, by `playSkillAfter`. */
  playSkill(unit: BattleUnitData, skill: BattleSkillData, cast: SkillProcData): void {
    const { stage } = this;
    this.showSkillName(unit, skill);
    const isMountCharge = skill.judge === POWER && unit.type === UNIT_TYPE_MOUNT;
    if (isMountCharge) {
      if (BattleViewConfig.DISPLAY_HORSE) MountSkillPlay.play(this, stage, unit as BattleMountData, cast.actionArr);
      return;
    }
    if (ACTIONS_WITHOUT_DISPLAY.includes(skill.action)) return;
    if (skill.action === BattleSkillConfig.ACTION_FLASHMOVE) {
      // The units have jumped to other positions.
      for (const hit of cast.actionArr) stage.getUnitByData(hit.target)?.syncPoint();
      return;
    }
    new SkillPlayAction().init(this, stage, this.ui, skill, unit, cast);
  }

  /** Shows the names of power skills and connect skills. Other skills are cast without a name. */
  private showSkillName(unit: BattleUnitData, skill: BattleSkillData): void {
    const { stage } = this;
    const isPowerSkill = skill.judge === POWER;
    if (isPowerSkill) {
      // The name of a hero's power skill has been shown by `playPowerSkillPre`.
      if (unit.type !== UNIT_TYPE_HERO) this.ui.playSkillName(unit, skill, unit.isAtt);
      return;
    }
    const isConnectSkill = skill.when === BattleSkillConfig.WHEN_FALLBUFF;
    if (!isConnectSkill) return;
    const ani = stage.getUnitByIndex(unit.index);
    if (ani) BattleSkillFall.play(stage.mountSkLayer, unit.country, skill.name, unit.isAtt, ani.x, ani.nameTop);
  }

  /** Shows one hit of a skill: a summoned unit, a jump, or what the hit does to its target. */
  playSkillAfter(unit: BattleUnitData, skill: BattleSkillData, hit: SkillPlayData, layers?: EffectLayers): void {
    const { stage } = this;
    switch (hit.action) {
      case BattleSkillConfig.ACTION_CALLHERO:
        this.showSummonedUnit(hit.summon ?? hit.ext?.summonIndex, skill);
        break;
      case BattleSkillConfig.ACTION_FLASHMOVE:
        // The unit has jumped in the battle: its figure follows at once.
        stage.getUnitByUnic(unit.uni_c)?.syncPoint();
        break;
      default:
        this.playActionArr.push(new SkillPlayEffAction().init(this, stage, this.ui, skill, unit, hit, layers));
    }
  }

  private showSummonedUnit(unit: BattleUnitData | undefined, skill: BattleSkillData): void {
    if (!unit) return;
    const { stage } = this;
    const ani = stage.addUnit(unit, false);
    BattleEffectPlay.playEffect(skill.eff, stage.effPair, ani.x, ani.y, unit.height, true, ani.dir ?? 0);
  }

  /**
   * Shows skills for which the battle is paused. `kind` is "weapon", "king", or for connect skills the buff to which
   * they react. `damage` is the sum for all targets.
   */
  playTeamSkill(
    process: BattleProcessControler,
    units: BattleUnitData[] | undefined,
    casts: SkillProcData[],
    damage: number,
    kind: string,
  ): void {
    this.teamPause = true;
    // Removes the numbers of earlier hits that are still waiting to be shown.
    BattleTextPlay.deleteAll();
    const onEnd = null;
    TeamSkillPlay.play(process, this, units, casts, onEnd, damage, kind);
  }

  /**
   * Shows on the target what a hit has done to it: "dodged" or a flash of its shield, the change of its hit points, and
   * its death.
   */
  playUnitSkillEffect(ani: BattleAniBase | null, hit: SkillPlayData, textLayer: Container | null = null): void {
    if (!ani?.data) return;
    const layer = textLayer ?? this.stage.textLayer.node;
    const { dodge, crit, prop, action } = hit;
    const showText = (kind: number, scale: number) =>
      BattleTextPlay.play(this.stage, layer, ani, BattleTextPlay.getSkillText(kind, crit, prop, scale));
    const isAttack = action === BattleSkillConfig.ACTION_ATK;
    if (dodge) showText(BattleText.TEXT_NUM_DODGE, 1);
    else if (isAttack) ani.shiledHit(this.stage.effPair);
    this.ui.refresh();
    // Damage by a mount looks different in the bar.
    const isFromMount = hit.organizer?.type === UNIT_TYPE_MOUNT;
    ani.hpbarUpdate(action, isFromMount);
    if (prop?.hp) showText(numberKindOf(hit, prop.hp, ani.data), textScale(ani.data));
    this.playDie(ani);
  }

  /** Shows that a unit has got or lost a buff, or that a buff takes effect, such as poison that costs hit points. */
  playBuff(change: BuffPlayData): void {
    this.ui.refresh();
    const ani = this.stage.getUnitByIndex(change.index);
    const unit = ani?.data;
    if (!ani || !unit) return;
    const { buff, action, prop } = change;
    ani.hpbarUpdate();
    if (prop) this.playBuffNumbers(ani, buff.key, prop);
    this.playDie(ani);
    if (unit.alive) adaptMovement(ani, unit, change);
    const isAdded = action === BattleBuffConfig.BUFF_PLAY_ADD;
    // If a soldier and its hero have the same buff, its name is shown only over the hero.
    if (isAdded && !this.isOfHeroToo(unit, buff.key)) this.playBuffText(ani, buff.key, buff.isHarm);
    this.changeBuffEffect(ani, change);
  }

  /** Adds the effect of a new buff to a unit, or removes that of a lost one. */
  private changeBuffEffect(ani: BattleAniBase, { buff, action }: BuffPlayData): void {
    // The buff `turnso` has no effect, but changes the unit's look.
    const changesLook = !!buff.eff || buff.key === BattleBuffConfig.BUFF_TURNSO;
    if (!changesLook || action === BattleBuffConfig.BUFF_PLAY_EFFECT) return;
    if (action === BattleBuffConfig.BUFF_PLAY_ADD) this.stage.addBuff(ani, buff);
    else this.stage.delBuff(ani, buff);
  }

  /** Soldiers usually get the same buffs as their hero: the name of the buff is then shown only over the hero. */
  private isOfHeroToo({ type, isAtt, place }: BattleUnitData, key: string): boolean {
    return type === UNIT_TYPE_SOLDIER && !!this.data?.getUnitByPlace(isAtt, place, UNIT_TYPE_HERO)?.isHadBuffByKey(key);
  }

  /** Shows the hit points that a buff costs or gives, the damage that a shield has absorbed, and prevented damage. */
  private playBuffNumbers(ani: BattleAniBase, key: string, prop: NonNullable<BuffPlayData['prop']>): void {
    const scale = textScale(ani.data!);
    const show = (kind: number, record: Record<string, number | undefined>) =>
      BattleTextPlay.play(this.stage, this.stage.effLayer, ani, BattleTextPlay.getBuffText(kind, record, null, scale));
    if (prop.hp) {
      // Damage by these buffs has its own colour.
      const ownKinds: Record<string, number> = {
        [BattleBuffConfig.BUFF_BLOOD]: BattleText.TEXT_NUM_BLOOD,
        [BattleBuffConfig.BUFF_FIRE]: BattleText.TEXT_NUM_FIRE,
        [BattleBuffConfig.BUFF_POISON]: BattleText.TEXT_NUM_POISON,
      };
      const usualKind = prop.hp > 0 ? BattleText.TEXT_NUM_RECOVER : damageKindOf(ani.data!);
      show(ownKinds[key] ?? usualKind, { hp: prop.hp });
    }
    if (prop.protect) show(BattleText.TEXT_NUM_PROTET, { protect: prop.protect });
    if (prop.nodmg) show(BattleText.TEXT_NUM_NODMG, { nodmg: prop.nodmg });
  }

  playBuffText(ani: BattleAniBase, key: string, isHarm: number | boolean, count = 1): void {
    const [row] = TemplateReader.getTemplateArray(TemplateReader.BATTLE_WORDS, { name: key });
    if (row) BattleBuffText.play(this.stage.midLayer, row, isHarm, count, ani);
  }

  /** Shows the death of a unit that has died in the battle but is still shown alive. */
  playDie(ani: BattleAniBase): void {
    const unit = ani.data;
    if (!unit) return;
    if (unit.type === UNIT_TYPE_SOLDIER) {
      this.playGroupDeaths(ani.index);
      return;
    }
    const figure = this.stage.getUnitByIndex(ani.index);
    const hasLeftStage = !figure;
    if (hasLeftStage) return;
    const hasDiedInBattle = !figure.data?.alive;
    const isShownAlive = figure.alive;
    if (hasDiedInBattle && isShownAlive) this.showDeath(figure);
  }

  /** The soldiers of a group share their hit points: the fewer are left, the fewer soldiers stand. */
  private playGroupDeaths(groupIndex: string): void {
    for (const figure of this.stage.getSolidersUnitByIndex(groupIndex)) {
      if (!figure?.data || figure.alive === figure.data.alive) continue;
      if (figure.alive) this.showDeath(figure);
      else figure.dorevive();
    }
  }

  private showDeath(ani: BattleAniBase): void {
    const unit = ani.data!;
    const effect = unit.isSummon ? BattleConfig.EFF_SUMMON_DIE : BattleConfig.EFF_FALL;
    BattleEffectPlay.playEffect(effect, this.stage.effPair, ani.x, ani.y, unit.height);
    ani.dodie();
  }

  /** Shows that a unit has been revived. In a group of soldiers, only those who live again get up. */
  playRevive(unit: BattleUnitData): void {
    const ani = this.stage.getUnitByIndex(unit.index);
    if (!ani) return;
    if (unit.type === UNIT_TYPE_SOLDIER) {
      for (const figure of this.stage.getSolidersUnitByIndex(unit.index))
        if (figure && !figure.alive && figure.data?.alive) figure.dorevive();
    } else ani.dorevive();
    this.ui.refresh();
    ani.hpbarUpdate();
    BattleEffectPlay.playEffect(BattleConfig.EFF_REVIVE, this.stage.effPair, ani.x, ani.y, unit.height);
  }

  getAtkTarget(uniC: number): BattleAniBase | null {
    return this.stage.getUnitByData(this.data?.getAtkTarget(uniC));
  }

  // End of a wave or of the battle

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

  private playWin(): void {
    timer.clear(this, this.playBattleRoundEnd);
    this.continueBattle();
    this.ui.battleEnd();
    this.stage.playWin();
    timer.once(scaledMs(BattleConfig.WIN_SHOW_TIME), this, this.playWinEnd);
  }

  private playWinEnd(): void {
    this.playWinEndFlag = true;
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
    const dialogue = hasWon && !this.notalk ? dialogueAfterVictory(battle) : 0;
    if (!dialogue) {
      this.openResultPanel();
      return;
    }
    this.conversationIndex = 0;
    this.loadTalk(dialogue);
    this.talkBegin(Talk.AFTER_VICTORY, false);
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

/** Kind of the number over a unit whose hit points a hit has changed by `change`. */
function numberKindOf({ dodge, crit }: SkillPlayData, change: number, unit: BattleUnitData): number {
  if (dodge) return BattleText.TEXT_NUM_DODGE;
  if (crit) return isOnLeft(unit.isAtt) ? BattleText.TEXT_NUM_CRIT : BattleText.TEXT_NUM_CRIT_ENEMY;
  return change > 0 ? BattleText.TEXT_NUM_RECOVER : damageKindOf(unit);
}

/** Losses of the player's side are red, those of the enemy white. */
const damageKindOf = ({ isAtt }: BattleUnitData): number =>
  isOnLeft(isAtt) ? BattleText.TEXT_NUM_DAMAGE_ME : BattleText.TEXT_NUM_DAMAGE;

/**
 * Adapts a unit's movement to a buff that it has got or lost. A stunned or sleeping unit stands still, a frozen one
 * does not move at all, and some buffs interrupt the preparation of a power skill.
 */
function adaptMovement(ani: BattleAniBase, unit: BattleUnitData, { buff, action }: BuffPlayData): void {
  const { BUFF_PLAY_ADD, BUFF_PLAY_DEL, BUFF_SLEEP, BUFF_YUN, BUFF_ICE } = BattleBuffConfig;
  const stunsUnit = buff.key === BUFF_SLEEP || buff.key === BUFF_YUN;
  const freezesUnit = buff.key === BUFF_ICE;
  if (action === BUFF_PLAY_ADD) {
    if (stunsUnit) ani.behavior = BattleConfig.UNIT_BEHAVIOR_STAND;
    if (freezesUnit) ani.pause();
  }
  // The unit may have another buff of this kind, so that it is still frozen.
  if (action === BUFF_PLAY_DEL && freezesUnit && !unit.isHadBuffByKey(BUFF_ICE)) ani.resume();
  const interruptsPowerSkill = buff.interrupt === 1;
  if (interruptsPowerSkill) ani.stopPower();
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

const textScale = (unit: BattleUnitData): number => (unit.type === UNIT_TYPE_HERO ? 1 : 0.8);
