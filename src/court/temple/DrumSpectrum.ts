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
import type { DrumSpectrumPartDt } from '../DrumSpectrumDt';
import { ScoreOperation, STEPS_PER_STAR } from '../scoreRules';
import { badgeOf, TempleData, voicePrice } from '../TempleData';
import { TempleLogic } from '../TempleLogic';
import { drawScoreSkill, gainLines, scoreIcon, scoreName, scoreSkillText } from './lines';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const NEXT_STEP_TEXT = 713010;
const NEW_STAR_TEXT = 713011;
const FILL_FIRST_TEXT = 713032;
const ALL_FILLED_TEXT = 713035;
const NOTHING_TO_RESET_TEXT = 713036;
const NO_RESETS_TEXT = 713037;
const ASK_RESET_TEXT = 7130001;
const RESETS_LEFT_TEXT = 7130002;
const HELP_TEXT = 9900160;
const VOICES = [0, 1, 2, 3, 4, 5];

enum Voice {
  ACTIVE,
  AFFORDABLE,
  INACTIVE,
}

const textOf = (id: Parameters<typeof TemplateReader.getLanguageById2>[0], ...values: unknown[]) =>
  TemplateReader.getLanguageById2(id, ...values);

/** Shows one musical score of the war drum: its voices, its next step, and its skill. */
export class DrumSpectrum extends QF_Dialog<'Temple/DrumSpectrum'> {
  private tab = 1;
  /** Indices of the unlocked musical scores; `curIdx` is the position of the shown one in this list. */
  private idxArr: number[] = [];
  private curIdx = -1;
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
      .onClick(this, () => openPanel(PanelManageIdx.TEMPLE_DRUMSPECTRUM_SKILL, { tab: 0, param: String(this.score) }));
    for (const place of VOICES) this.voice(place).onClick(this, () => this.openVoice(place));
    const area = view.getChild('com_spectrum');
    area.on('down', this, ({ stageX }: PointerInfo) => (this.pressedX = stageX));
    area.on('move', this, this.swipe);
    area.on('up', this, () => (this.pressedX = null));
  }

  private voice(place: number) {
    return this.view.getChild(`btn_cost${place + 1}` as 'btn_cost1');
  }

  private get score(): number {
    return this.idxArr[this.curIdx] ?? 0;
  }

  private get partDt(): DrumSpectrumPartDt {
    return TempleData.drumSpectrumDt!.dts[this.score];
  }

  override onDisplay(record: ComPublicData): boolean {
    super.onDisplay(record);
    this.tab = record.tab || 1;
    this.idxArr = [];
    this.curIdx = -1;
    GameEventManager.on(GameEventType.TEMPLE_DRUMSPECTRUM, this, () => this.switchIdx(0));
    if (TempleData.drumSpectrumDt) this.switchIdx(0);
    else TempleLogic.sendDrumSpectrumReq(0, ScoreOperation.GET, 0);
    return true;
  }

  override onClickHelp(): void {
    super.onClickHelp();
    explain(HELP_TEXT, this.m_btnHelp);
  }

  private switchIdx(by: -1 | 0 | 1): void {
    const scores = TempleData.drumSpectrumDt?.dts;
    if (!scores) return;
    if (this.curIdx < 0) {
      this.idxArr = scores.map(({ index }) => index).filter(TempleData.hasActSpectrum);
      this.curIdx = Math.max(0, this.idxArr.indexOf(this.tab - 1));
    }
    const next = (this.curIdx + by + this.idxArr.length) % this.idxArr.length;
    if (!TempleData.hasActSpectrum(this.idxArr[next])) return;
    this.curIdx = next;
    this.drawArrows();
    this.refreshUI();
  }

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

  private swipe({ stageX }: PointerInfo): void {
    if (this.pressedX === null) return;
    const distance = stageX - this.pressedX;
    if (Math.abs(distance) < numberSetting(Setting.SCORE_SWIPE)) return;
    this.pressedX = null;
    if (distance > 0 && this.curIdx > 0) this.switchIdx(-1);
    else if (distance < 0 && this.curIdx < this.idxArr.length - 1) this.switchIdx(1);
  }

  protected override belongingsChanged(): void {
    if (this.curIdx < 0) return;
    this.drawArrows();
    this.drawVoices(this.partDt);
    this.drawPrice(this.partDt);
  }

  private refreshUI(): void {
    const { view, partDt: part } = this;
    const scene = view.getChild('com_spectrum').getChild('com_spectrum');
    scene.getChild('icon').url = scoreIcon(part.index);
    scene.setPage('c_ani', Math.floor(part.index / 2));
    view.getChild('title').text = scoreName(part.index);
    view.getChild('com_star').setPage('c_star', part.star);
    view.getChild('text_ltx').text = textOf(Text.SCORE_STEP, part.star, part.state);
    const next = part.step + 1;
    const isStar = next % STEPS_PER_STAR === 0;
    view.setPage('c_state', part.isFull);
    view.setPage('c_style', isStar);
    view.getChild('text_ltx2').text = textOf(Text.SCORE_STEP, Math.floor(next / STEPS_PER_STAR), next % STEPS_PER_STAR);
    view.getChild('btn_lvup').title = textOf(isStar ? NEW_STAR_TEXT : NEXT_STEP_TEXT);
    this.playVoices(part);
    this.drawVoices(part);
    this.drawPrice(part);
    this.drawSkill(part);
    this.showChanges(part);
  }

  /** Plays the effect of the voices that were just activated. */
  private playVoices(part: DrumSpectrumPartDt): void {
    for (const place of VOICES) {
      const effect = this.voice(place).getChild('ani_upgrade');
      effect.visible = part.changeActs.includes(place);
      if (effect.visible) {
        effect.playing = true;
        effect.setPlaySettings(
          0,
          -1,
          1,
          -1,
          Callback.of(null, () => (effect.visible = false)),
        );
      }
    }
    part.changeActs = [];
  }

  private drawVoices(part: DrumSpectrumPartDt): void {
    for (const place of VOICES) {
      const voice = this.voice(place);
      const badge = badgeOf(part, place);
      voice.visible = !!badge;
      if (!badge) continue;
      const isAffordable = canPay(badge.data);
      voice.getChild('text_num').text = String(badge.level);
      voice.setPage('c_state', part.acts[place] ? Voice.ACTIVE : isAffordable ? Voice.AFFORDABLE : Voice.INACTIVE);
      const picture = voice.getChild('com_item').getChild('loader_content');
      picture.url = ResConfig.getUItemIconUrl(badge.id);
      picture.alpha = part.acts[place] ? 1 : 0.4;
      // Offsets that put the red dot on the edge of the round badge instead of the corner of its square.
      voice.showRedPoint(!part.acts[place] && isAffordable, 0, -28, 12);
    }
  }

  private drawPrice(part: DrumSpectrumPartDt): void {
    const costs = splitList(part.row?.upcost);
    (['com_cost1', 'com_cost2'] as const).forEach((name, i) => {
      const label = this.view.getChild(name);
      label.visible = i < costs.length;
      if (!label.visible) return;
      ComSlot.setComSlot(label.getChild('icon'), costs[i], false).setOnClick(false);
      label.title = ComFunConfig.frameColorCurrItem2(costs[i]);
      label.offAll(this);
      label.onClick(this, () => showSource(costs[i]));
    });
    const button = this.view.getChild('btn_lvup');
    const canUp = TempleData.canDrumSpectrumUp(part.index);
    button.setPage('c_ani', canUp);
    button.showRedPoint(canUp);
  }

  private drawSkill(part: DrumSpectrumPartDt): void {
    const card = this.view.getChild('com_skill');
    card.setPage('c_skill', part.star ? 1 : 0);
    const star = Math.max(part.star, 1);
    drawScoreSkill(card.getChild('Com_spectrumskill'), part, star, star);
    card.getChild('text_skill').text = scoreSkillText(part.index, star);
    card.getChild('text_tips').visible = !part.isFull;
  }

  /** Shows the gains of the latest change if they belong to the shown musical score. */
  private showChanges(part: DrumSpectrumPartDt): void {
    const scores = TempleData.drumSpectrumDt!;
    const isOwn = scores.changed === part.index;
    const lines = isOwn ? gainLines(scores.actPropArr) : [];
    scores.actPropArr = [];
    if (lines.length) {
      const place = this.view.getChild('spot_prop').localToStage(0, 0);
      CommonLabelController.addController({
        strConName: 'Com_FloatText',
        strTxName: 'up',
        x: place.x,
        y: place.y,
        mapParam: { aryItem: lines.map((des) => ({ des, moveType: 0 })) },
      });
    }
    const { curState } = scores;
    scores.curState = 0;
    if (curState && isOwn)
      openPanel(PanelManageIdx.TEMPLE_SPECTRUMLAYER, { tab: curState - 1, param: String(part.index) });
  }

  override onHide(): void {
    super.onHide();
    Tween.clearAll(this.view.getChild('com_spectrum').getChild('com_spectrum'));
    this.pressedX = null;
  }

  // Actions of the buttons

  private openVoice(place: number): void {
    const part = this.partDt;
    const badge = badgeOf(part, place);
    if (part.acts[place]) ComSlot.ShowItemInfo(ComSlot.ITEM, badge!.id);
    else openPanel(PanelManageIdx.TEMPLE_DRUMSPECTRUM_SKILL, { tab: 1, param: `${part.index}:${place}` });
  }

  private activateAll(): void {
    const part = this.partDt;
    if (part.acts.every(Boolean)) prompt(ALL_FILLED_TEXT);
    else if (TempleData.canDrumSpectrumAct(part.index))
      TempleLogic.sendDrumSpectrumReq(part.index + 1, ScoreOperation.ACTIVATE_ALL, 0);
    else showSource(voicePrice(part, part.acts.lastIndexOf(0)));
  }

  private advance(): void {
    const part = this.partDt;
    if (!part.acts.every(Boolean)) prompt(FILL_FIRST_TEXT);
    else if (payOrSource(String(part.row?.upcost)))
      TempleLogic.sendDrumSpectrumReq(part.index + 1, ScoreOperation.ADVANCE, 0);
  }

  private reset(): void {
    const part = this.partDt;
    if (!part.step && !part.acts.some(Boolean)) {
      prompt(NOTHING_TO_RESET_TEXT);
      return;
    }
    const resetsLeft = numberSetting(Setting.SCORE_RESETS) - TempleData.drumSpectrumDt!.hasResetTime;
    if (resetsLeft <= 0) {
      prompt(NO_RESETS_TEXT);
      return;
    }
    const price = Number(nextPrice(splitList(TemplateReader.getGameConfig(Setting.SCORE_RESET_PRICES)), part.star));
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      about: () => TempleData.drumSpectrumDt?.dts[this.score].star,
      content: `${textOf(ASK_RESET_TEXT, price)}\n${textOf(RESETS_LEFT_TEXT, resetsLeft)}`,
      okHandler: Callback.of(null, () => {
        if (!CharData.isShortOfGold(price)) TempleLogic.sendDrumSpectrumReq(part.index + 1, ScoreOperation.RESET, 0);
      }),
    });
  }
}
