import { explain } from '../../core/explain';
import { canPay } from '../../core/costs';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { nextPrice } from '../../core/nextPrice';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { PointerInfo } from '../../engine/Input';
import { Tween } from '../../engine/Tween';
import { CharData } from '../../player/CharData';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { CommonLabelController } from '../../ui/widgets/CommonLabelController';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { payOrSource, showSource } from '../../ui/widgets/costLine';
import { type DrumSpectrumPartDt, Completed } from '../DrumSpectrumDt';
import { ScoreOperation, STEPS_PER_STAR } from '../scoreRules';
import { badgeOf, TempleData, voicePrice } from '../TempleData';
import { TempleLogic } from '../TempleLogic';
import { drawScoreSkill, gainLines, scoreIcon, scoreName, scoreSkillText } from './lines';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { numberedName } from '../../core/numberedName';

const NEXT_STEP_TEXT = 713010;
const NEW_STAR_TEXT = 713011;
const FILL_FIRST_TEXT = 713032;
const ALL_FILLED_TEXT = 713035;
const NOTHING_TO_RESET_TEXT = 713036;
const NO_RESETS_TEXT = 713037;
const ASK_RESET_TEXT = 7130001;
const RESETS_LEFT_TEXT = 7130002;
const HELP_TEXT = 9900160;
/** Tab of the window with the gains. Its tabs have the order of `Completed`, without `NOTHING`. */
const gainsTab = (completed: Completed) => completed - Completed.STEP;

/** Each step of a musical score has six voices. All must be activated before the next step. */
const VOICES = [0, 1, 2, 3, 4, 5];

/** After the last of `count` entries follows the first one. */
const neighbourInCircle = (index: number, by: number, count: number) => (index + by + count) % count;

/** Pages of the controller `c_state` of a voice. */
enum Voice {
  ACTIVE,
  AFFORDABLE,
  INACTIVE,
}

const textOf = (id: Parameters<typeof TemplateReader.getLanguageById2>[0], ...values: unknown[]) =>
  TemplateReader.getLanguageById2(id, ...values);

/** Returns the latest change to a musical score, and forgets its gains, so that they are shown only once. */
function takeLatestChange() {
  const scores = TempleData.drumSpectrumDt!;
  const { actPropArr: voiceGains, curState: completed, changed: changedScore } = scores;
  scores.actPropArr = [];
  scores.curState = Completed.NOTHING;
  return { voiceGains, completed, changedScore };
}

/** Shows one musical score of the war drum: its voices, its next step, and its skill. */
export class DrumSpectrum extends QF_Dialog<'Temple/DrumSpectrum'> {
  /** Number of the score to show first, from 1. */
  private tab = 1;
  /** Indices of the unlocked musical scores; `curIdx` is the position of the shown one in this list. */
  private idxArr: number[] = [];
  private curIdx = -1;
  /** Where the present swipe began; null if there is none. */
  private pressedX: number | null = null;

  constructor() {
    super('Temple/DrumSpectrum');
    const { view } = this;
    view.getChild('btn_add_l').onClick(this, () => this.switchIdx(-1));
    view.getChild('btn_add_r').onClick(this, () => this.switchIdx(1));
    view.getChild('btn_add').onClick(this, this.activateAll);
    view.getChild('btn_lvup').onClick(this, this.advance);
    view.getChild('btn_reset').onClick(this, this.reset);
    view.getChild('btn_attribute').onClick(this, () => openPanel(PanelManageIdx.TEMPLE_DRUMSPECTRUM_PROP));
    view
      .getChild('com_skill')
      .onClick(this, () =>
        openPanel(PanelManageIdx.TEMPLE_DRUMSPECTRUM_SKILL, { tab: 0, param: String(this.shownScore) }),
      );
    for (const place of VOICES) this.voice(place).onClick(this, () => this.openVoice(place));
    const area = view.getChild('com_spectrum');
    area.on('down', this, ({ stageX }: PointerInfo) => (this.pressedX = stageX));
    area.on('move', this, this.swipe);
    area.on('up', this, () => (this.pressedX = null));
  }

  private voice(place: number) {
    return this.view.getChild(numberedName('btn_cost', place + 1));
  }

  private get shownScore(): number {
    return this.idxArr[this.curIdx] ?? 0;
  }

  private get partDt(): DrumSpectrumPartDt {
    return TempleData.drumSpectrumDt!.dts[this.shownScore];
  }

  /** Shows the musical score number `record.tab`, and draws it again after each change to it. */
  override onDisplay(record: ComPublicData): boolean {
    super.onDisplay(record);
    this.tab = record.tab || 1;
    // Lets `drawScore` begin with the score `tab`.
    this.idxArr = [];
    this.curIdx = -1;
    GameEventManager.on(GameEventType.TEMPLE_DRUMSPECTRUM, this, () => this.drawScore());
    if (TempleData.drumSpectrumDt) this.drawScore();
    // The reply causes `TEMPLE_DRUMSPECTRUM`.
    else TempleLogic.requestScores();
    return true;
  }

  private drawScore(): void {
    this.switchIdx(0);
  }

  override onClickHelp(): void {
    super.onClickHelp();
    explain(HELP_TEXT, this.m_btnHelp);
  }

  /** Shows the previous (-1) or the next (1) unlocked score. 0 draws the present one again. */
  private switchIdx(by: -1 | 0 | 1): void {
    const scores = TempleData.drumSpectrumDt?.dts;
    if (!scores) return;
    const isJustOpened = this.curIdx < 0;
    if (isJustOpened) this.chooseFirstScore(scores);
    const { idxArr: unlockedScores } = this;
    if (!unlockedScores.length) return;
    const newIndex = neighbourInCircle(this.curIdx, by, unlockedScores.length);
    const isStillUnlocked = TempleData.hasActSpectrum(unlockedScores[newIndex]);
    if (!isStillUnlocked) return;
    this.curIdx = newIndex;
    this.drawArrows();
    this.refreshUI();
  }

  /** Lists the unlocked scores, and chooses the one for which the window was opened, or else the first. */
  private chooseFirstScore(scores: readonly DrumSpectrumPartDt[]): void {
    this.idxArr = scores.map(({ index }) => index).filter(TempleData.hasActSpectrum);
    this.curIdx = Math.max(0, this.idxArr.indexOf(this.tab - 1));
  }

  /** Shows an arrow if there are scores on its side, with a red dot if the player can improve one of them. */
  private drawArrows(): void {
    for (const [name, scores] of [
      ['btn_add_l', this.idxArr.slice(0, this.curIdx)],
      ['btn_add_r', this.idxArr.slice(this.curIdx + 1)],
    ] as const) {
      const arrow = this.view.getChild(name);
      arrow.visible = scores.length > 0;
      arrow.showRedPoint(scores.some(TempleData.checkSpectrumRedPoint));
    }
  }

  /** A swipe to the right shows the previous score, a swipe to the left the next one. */
  private swipe({ stageX }: PointerInfo): void {
    if (this.pressedX === null) return;
    const distance = stageX - this.pressedX;
    const isLongEnough = Math.abs(distance) >= numberSetting(Setting.SCORE_SWIPE);
    if (!isLongEnough) return;
    // Each swipe changes the score only once.
    this.pressedX = null;
    const isFirst = this.curIdx <= 0;
    const isLast = this.curIdx >= this.idxArr.length - 1;
    if (distance > 0 && !isFirst) this.switchIdx(-1);
    else if (distance < 0 && !isLast) this.switchIdx(1);
  }

  protected override belongingsChanged(): void {
    if (this.curIdx < 0) return;
    this.drawArrows();
    this.drawVoices(this.partDt);
    this.drawPrice(this.partDt);
  }

  /** Draws the shown score when the player changes to it, and after each change to it. */
  private refreshUI(): void {
    const { view, partDt: score } = this;
    const scene = view.getChild('com_spectrum').getChild('com_spectrum');
    scene.getChild('icon').url = scoreIcon(score.index);
    // Two scores share each background animation.
    scene.setPage('c_ani', Math.floor(score.index / 2));
    view.getChild('title').text = scoreName(score.index);
    view.getChild('com_star').setPage('c_star', score.star);
    view.getChild('text_ltx').text = textOf(Text.SCORE_STEP, score.star, score.state);
    this.showNextStep(score);
    this.playVoices(score);
    this.drawVoices(score);
    this.drawPrice(score);
    this.drawSkill(score);
    this.showChanges(score);
  }

  /** Shows what the next step leads to: after a number of steps, the score gains a star. */
  private showNextStep(score: DrumSpectrumPartDt): void {
    const { view } = this;
    const nextStep = score.step + 1;
    const nextStar = Math.floor(nextStep / STEPS_PER_STAR);
    const stepsAfterStar = nextStep % STEPS_PER_STAR;
    const isNewStar = stepsAfterStar === 0;
    view.setPage('c_state', score.isFull);
    view.setPage('c_style', isNewStar);
    view.getChild('text_ltx2').text = textOf(Text.SCORE_STEP, nextStar, stepsAfterStar);
    view.getChild('btn_lvup').title = textOf(isNewStar ? NEW_STAR_TEXT : NEXT_STEP_TEXT);
  }

  /** Plays the effect of the voices that were just activated. */
  private playVoices(score: DrumSpectrumPartDt): void {
    for (const place of VOICES) {
      const effect = this.voice(place).getChild('ani_upgrade');
      if (score.changeActs.includes(place)) effect.playOnce();
      else effect.visible = false;
    }
    score.changeActs = [];
  }

  /** Shows the badge of each voice. Badges of voices that are not activated yet are pale. */
  private drawVoices(score: DrumSpectrumPartDt): void {
    for (const place of VOICES) {
      const voice = this.voice(place);
      const badge = badgeOf(score, place);
      voice.visible = !!badge;
      if (!badge) continue;
      const isActive = !!score.acts[place];
      const isAffordable = canPay(badge.data);
      const inactivePage = isAffordable ? Voice.AFFORDABLE : Voice.INACTIVE;
      voice.getChild('text_num').text = String(badge.level);
      voice.setPage('c_state', isActive ? Voice.ACTIVE : inactivePage);
      const picture = voice.getChild('com_item').getChild('loader_content');
      picture.url = ResConfig.getUItemIconUrl(badge.id);
      picture.alpha = isActive ? 1 : 0.4;
      // Offsets that put the red dot on the edge of the round badge instead of the corner of its square.
      voice.showRedPoint(!isActive && isAffordable, 0, -28, 12);
    }
  }

  /** Shows what the next step costs, and whether the player can take it. A tap on a price shows where to get the item. */
  private drawPrice(score: DrumSpectrumPartDt): void {
    const prices = splitList(score.row?.upcost);
    (['com_cost1', 'com_cost2'] as const).forEach((name, i) => {
      const label = this.view.getChild(name);
      label.visible = i < prices.length;
      if (!label.visible) return;
      ComSlot.setComSlot(label.getChild('icon'), prices[i], false).setOnClick(false);
      label.title = ComFunConfig.frameColorCurrItem2(prices[i]);
      label.offAll(this);
      label.onClick(this, () => showSource(prices[i]));
    });
    const button = this.view.getChild('btn_lvup');
    const canUp = TempleData.canDrumSpectrumUp(score.index);
    button.setPage('c_ani', canUp);
    button.showRedPoint(canUp);
  }

  /** Shows the skill of the score. Before the first star, it is the skill that this star will bring. */
  private drawSkill(score: DrumSpectrumPartDt): void {
    const card = this.view.getChild('com_skill');
    const hasSkill = score.star > 0;
    card.setPage('c_skill', hasSkill);
    const star = Math.max(score.star, 1);
    drawScoreSkill(card.getChild('Com_spectrumskill'), score, star, star);
    card.getChild('text_skill').text = scoreSkillText(score.index, star);
    card.getChild('text_tips').visible = !score.isFull;
  }

  /**
   * Shows the gains of the latest change: those of activated voices as floating texts, those of a completed step or star
   * in a window. Gains of a score that is not shown are dropped.
   */
  private showChanges(score: DrumSpectrumPartDt): void {
    const { voiceGains, completed, changedScore } = takeLatestChange();
    if (changedScore !== score.index) return;
    this.floatGains(gainLines(voiceGains));
    if (completed !== Completed.NOTHING)
      openPanel(PanelManageIdx.TEMPLE_SPECTRUMLAYER, { tab: gainsTab(completed), param: String(score.index) });
  }

  /** Shows gained attributes as texts that float up and vanish. */
  private floatGains(lines: string[]): void {
    if (!lines.length) return;
    const place = this.view.getChild('spot_prop').localToStage(0, 0);
    CommonLabelController.addController({
      strConName: 'Com_FloatText',
      strTxName: 'up',
      x: place.x,
      y: place.y,
      mapParam: { aryItem: lines.map((des) => ({ des, moveType: 0 })) },
    });
  }

  override onHide(): void {
    super.onHide();
    Tween.clearAll(this.view.getChild('com_spectrum').getChild('com_spectrum'));
    this.pressedX = null;
  }

  // Actions of the buttons

  /** Shows the badge of an active voice, or the window in which the player can activate the voice. */
  private openVoice(place: number): void {
    const score = this.partDt;
    const badge = badgeOf(score, place);
    if (score.acts[place]) ComSlot.ShowItemInfo(ComSlot.ITEM, badge!.id);
    else openPanel(PanelManageIdx.TEMPLE_DRUMSPECTRUM_SKILL, { tab: 1, param: `${score.index}:${place}` });
  }

  /** Activates all voices that the player can pay for. */
  private activateAll(): void {
    const score = this.partDt;
    const canAct = TempleData.canDrumSpectrumAct(score.index);
    if (score.acts.every(Boolean)) prompt(ALL_FILLED_TEXT);
    else if (canAct) TempleLogic.sendDrumSpectrumReq(score.index + 1, ScoreOperation.ACTIVATE_ALL, 0);
    else showSource(voicePrice(score, score.acts.lastIndexOf(0)));
  }

  /** Takes the next step, for which all voices must be active. */
  private advance(): void {
    const score = this.partDt;
    if (!score.acts.every(Boolean)) prompt(FILL_FIRST_TEXT);
    else if (payOrSource(String(score.row?.upcost)))
      TempleLogic.sendDrumSpectrumReq(score.index + 1, ScoreOperation.ADVANCE, 0);
  }

  /** Asks whether the score shall start again from the beginning. That costs gold, and is limited to a number each day. */
  private reset(): void {
    const score = this.partDt;
    const isUntouched = !score.step && !score.acts.some(Boolean);
    if (isUntouched) {
      prompt(NOTHING_TO_RESET_TEXT);
      return;
    }
    const resetsLeft = numberSetting(Setting.SCORE_RESETS) - TempleData.drumSpectrumDt!.hasResetTime;
    if (resetsLeft <= 0) {
      prompt(NO_RESETS_TEXT);
      return;
    }
    const price = Number(nextPrice(splitList(TemplateReader.getGameConfig(Setting.SCORE_RESET_PRICES)), score.star));
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      // Closes the question if the star changes, because the price depends on it.
      about: () => TempleData.drumSpectrumDt?.dts[this.shownScore].star,
      content: `${textOf(ASK_RESET_TEXT, price)}\n${textOf(RESETS_LEFT_TEXT, resetsLeft)}`,
      okHandler: Callback.of(null, () => {
        const noVoice = 0;
        if (!CharData.isShortOfGold(price))
          TempleLogic.sendDrumSpectrumReq(score.index + 1, ScoreOperation.RESET, noVoice);
      }),
    });
  }
}
