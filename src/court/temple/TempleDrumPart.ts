import { BattleConfig } from '../../battle/sim/BattleConfig';
import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { readProps } from '../../core/readProps';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { Skeleton } from '../../engine/Skeleton';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { PlayerLogic } from '../../player/PlayerLogic';
import { Proto, type Reply } from '../../proto/Proto';
import { Page } from '../../ui/framework/Page';
import { payOrSource, showCost, showSource } from '../../ui/widgets/costLine';
import { TempleData } from '../TempleData';
import { TempleLogic } from '../TempleLogic';
import { redrawTempleInCity } from './templeBuilding';
import { isPackOffered } from './drumPacks';
import { bindPackButtons, drawPackContents, showBoughtPack, updatePackPrices } from './drumPackButtons';
import { thenGuideDone } from '../../core/guide';
import { openPanel } from '../../core/openPanel';
import { drawScoreSkill, scoreIcon, scoreName } from './lines';
import { UiButton } from '../../engine/ui/UiButton';

const { API } = Proto;
const FREE_FROM_TEXT = 709062;
const POWER_TEXT = 703087;
const GAIN_TEXT = 703088;
const SCORES = [1, 2, 3, 4, 5, 6] as const;
/** Sizes in pixels of a row that lists the gains of a level in two columns. */
const LEVEL_ROW = { minHeight: 44, padding: 12, lineHeight: 28 };

/** Pages of the controller `c_Show`: state of the drum. */
enum DrumPage {
  NOT_ACTIVATED,
  ACTIVATED,
  HIGHEST,
}

/** Pages of the controller `c_Show` of a level. */
enum LevelRow {
  REACHED,
  NOT_REACHED,
}

/**
 * The war drum. The player activates it, for free from a certain level of his on or before that with a pack that he
 * buys (`drumPackButtons.ts`). Then he pays for its levels and unlocks its six musical scores, which have windows of
 * their own.
 *
 * `setData` draws the whole page. When the player's belongings change, `update` draws it without the contents of the
 * packs and the list of levels, which do not depend on them.
 */
export class TempleDrumPart extends Page<'Temple/TempleDrumPart'> {
  /** Texts for what each level of the drum adds. */
  private readonly gains = levels().map((_level, index) => gainTexts(index));
  private readonly drum = new Skeleton();

  constructor() {
    super('Temple/TempleDrumPart');
    const { view } = this;
    view.getChild('lst_prop').setRenderer(this, this.drawLevel);
    view.getChild('lst_prop').numItems = this.gains.length;
    view.getChild('img_DrumIcon').node.addChild(this.drum);
    this.drum.scale.set(2.4);
    this.drum.load(BattleConfig.ZHANGU_SK_RES, Callback.of(this, this.beatDrum));
    view.getChild('text_RMB').text = TemplateReader.getLanguageById2(
      FREE_FROM_TEXT,
      numberSetting(Setting.DRUM_FREE_FROM),
    );
    view.getChild('btn_DrumUp').onClick(this, this.activate);
    view.getChild('btn_lvup').onClick(this, () => payOrSource(this.price) && PlayerLogic.sendUpgradeZhangu());
    view.getChild('com_cost').onClick(this, () => showSource(this.price, false));
    bindPackButtons(view);
    for (const score of SCORES) this.score(score).onClick(this, () => openScore(score));
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.setData();
    GameEventManager.on(GameEventType.TEMPLE_DRUMSPECTRUM, this, this.drawScores);
    GameEventManager.onMsg(API.ProtoPlayer_PlayerGetZhanguAddPowerReq, this, this.showPower);
    GameEventManager.onMsg(API.ProtoPlayer_PlayerRechargeReq, this, this.packBought);
    return true;
  }

  /** Activates the drum if that is free. Otherwise says from which level on: the pack has a button of its own. */
  private activate(): void {
    // The first upgrade activates the drum.
    if (isActivationFree()) PlayerLogic.sendUpgradeZhangu();
    else prompt(FREE_FROM_TEXT, numberSetting(Setting.DRUM_FREE_FROM));
  }

  /** Called after any purchase. */
  private packBought(reply: Reply<'ProtoPlayer_PlayerRechargeReq'>): void {
    showBoughtPack(Number(reply.info?.id));
    this.setData();
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  override onHide(): void {
    super.onHide();
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.TEMPLE_SPECTRUM_ACT);
  }

  /** Draws the whole page when it opens, when the drum has a new level, and after a pack was bought. */
  setData(): void {
    const { view } = this;
    // The drum can be upgraded: the temple in the city shows a red dot for that.
    if (CharData.drumRedPoint()) redrawTempleInCity();
    drawPackContents(view);
    view.getChild('lst_prop').refreshVirtualList();
    this.update();
  }

  private update(): void {
    this.view.setPage('c_buy', isPackOffered());
    this.drawDrum();
    this.drawActivation();

    const hasScores = FunctionManage.inst.IsOpen(FunctionManageIdx.TEMPLE_DRUM_MUSIC);
    this.view.setPage('c_spectrum', hasScores);
    if (hasScores && TempleData.drumSpectrumDt) this.drawScores();
    // The reply calls `drawScores`.
    else if (hasScores) TempleLogic.requestScores();
  }

  /** Draws the drum at its level, and the price of the next one. */
  private drawDrum(): void {
    const { view } = this;
    const { DrumLv: drumLevel } = CharData;
    view.setPage('c_Show', this.drumPage());
    view.getChild('btn_lvup').showRedPoint(drumLevel > 0 && CharData.canUpDrumpt());
    view.getChild('com_star').setPage('c_star', drumLevel);
    view.getChild('text_DrumName').text = shownLevel().name;
    this.beatDrum();
    this.showPower();
    if (this.price) showCost(view.getChild('com_cost'), splitList(this.price)[0]);
  }

  /** Price of the next level; empty at the highest one. */
  private get price(): string {
    return levels()[CharData.DrumLv]?.cost ?? '';
  }

  /** Draws what players see until the drum is activated: what they gain by that, the packs' prices and the button. */
  private drawActivation(): void {
    const { view } = this;
    // The first attribute of level 1, as a percentage and as points.
    const [{ key, share, flat }] = readProps(levels()[0].prop);
    const name = TemplateReader.getPropertyToName(key);
    view.getChild('text_banner4').text = TemplateReader.getLanguageById2(GAIN_TEXT, `${name} +${share / 100}%`);
    view.getChild('text_banner5').text = TemplateReader.getLanguageById2(GAIN_TEXT, `${name} +${flat}`);
    updatePackPrices(view);

    const isFree = isActivationFree();
    const activateButton = view.getChild('btn_DrumUp');
    const isPayingHidden = SysGameConfig.NOSHOWPAYFLAG;
    activateButton.title = TemplateReader.getLanguageById(isFree || isPayingHidden ? Text.ACTIVATE : Text.PAY);
    activateButton.showRedPoint(isFree);
  }

  /** Draws a row of the list of levels: what this level of the drum adds, and whether the player has reached it. */
  private drawLevel(index: number, row: UiOf<'Temple/drum_level'>): void {
    const gains = this.gains[index];
    row.setPage('c_Show', index < CharData.DrumLv ? LevelRow.REACHED : LevelRow.NOT_REACHED);
    const list = row.getChild('lst_prop');
    list.setRenderer(this, (i: number, line: UiOf<'Temple/gain_line'>) => (line.getChild('title').text = gains[i]));
    list.numItems = gains.length;
    const linesInTwoColumns = Math.ceil(gains.length / 2);
    row.height = Math.max(LEVEL_ROW.minHeight, LEVEL_ROW.padding + LEVEL_ROW.lineHeight * linesInTwoColumns);
  }

  private drumPage(): DrumPage {
    if (!CharData.DrumLv) return DrumPage.NOT_ACTIVATED;
    return CharData.DrumLv >= levels().length ? DrumPage.HIGHEST : DrumPage.ACTIVATED;
  }

  /** Plays the drum's animation at its level. Does nothing until the drum is loaded. */
  private beatDrum(): void {
    const { spineact: animation } = shownLevel();
    if (this.drum.animationName !== animation) this.drum.play(animation);
  }

  private showPower(): void {
    this.view.getChild('text_banner3').text = TemplateReader.getLanguageById2(
      POWER_TEXT,
      ComFunConfig.frameValue2(CharData.DrumPower),
    );
  }

  /** Shows the buttons of the musical scores. */
  private drawScores(): void {
    for (const score of SCORES) drawScoreButton(this.score(score), score);
  }

  private score(number: (typeof SCORES)[number]) {
    return this.view.getChild(`btn_drumspectrum${number}`);
  }
}

/** From a certain level of the player on, he can activate the drum without buying a pack. */
const isActivationFree = () => CharData.lv >= numberSetting(Setting.DRUM_FREE_FROM);

/** Table rows of the war drum's levels, from 1. */
const levels = () => TemplateReader.getTemplateArray(TemplateReader.ZHANGU);

/** The row of the drum's level. A drum that is not activated yet looks as at level 1. */
const shownLevel = () => levels()[Math.max(CharData.DrumLv, 1) - 1];

/** Texts for the attributes that a level of the war drum adds to those of the previous level. */
function gainTexts(index: number): string[] {
  const previousProps = new Map(readProps(levels()[index - 1]?.prop).map((prop) => [prop.key, prop]));
  return readProps(levels()[index].prop).flatMap(({ key, share, flat }) => {
    const name = TemplateReader.getPropertyToName(key);
    const previous = previousProps.get(key);
    const percentGain = (share - (previous?.share ?? 0)) / 100;
    const flatGain = flat - (previous?.flat ?? 0);
    return [
      ...(percentGain > 0 ? [`${name} +${Math.ceil(percentGain)}%`] : []),
      ...(flatGain > 0 ? [`${name} +${Math.ceil(flatGain)}`] : []),
    ];
  });
}

// The buttons of the six musical scores

/** Pages of the controller `c_lock`. */
enum Lock {
  CLOSED,
  CAN_OPEN,
  OPEN,
}

/** Shows a musical score of the war drum with its stars, its skill and its lock. `number` is from 1. */
function drawScoreButton(button: UiButton<'Temple/score_button'>, number: number): void {
  const score = TempleData.drumSpectrumDt?.dts[number - 1];
  button.visible = !!score && FunctionManage.inst.IsOpen(FunctionManageIdx.TEMPLE_DRUM_MUSIC);
  if (!score) return;
  button.setPage('c_lock', lockOf(score.index));
  button.getChild('com_star').setPage('c_star', score.star);
  drawScoreSkill(button.getChild('com_skill'), score, score.star);
  button.title = scoreName(score.index);
  button.getChild('lod').url = scoreIcon(score.index);
  button.showRedPoint(TempleData.checkSpectrumRedPoint(score.index));
}

function lockOf(score: number): Lock {
  if (TempleData.hasActSpectrum(score)) return Lock.OPEN;
  return TempleData.canSpectrumAct(score) ? Lock.CAN_OPEN : Lock.CLOSED;
}

/** Opens a musical score, or the window that unlocks it. `number` is from 1. */
function openScore(number: number): void {
  const panel = TempleData.hasActSpectrum(number - 1)
    ? PanelManageIdx.TEMPLE_DRUMSPECTRUM
    : PanelManageIdx.TEMPLE_SPECTRUM_ACT;
  openPanel(panel, { tab: number }, thenGuideDone());
}
