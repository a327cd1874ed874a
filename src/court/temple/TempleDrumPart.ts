import { BattleConfig } from '../../battle/sim/BattleConfig';
import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameConfig } from '../../core/GameConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { thenGuideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { readProps } from '../../core/readProps';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Skeleton } from '../../engine/Skeleton';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { ColorGoldSwitchType } from '../../player/ColorGoldSwitchType';
import { PlayerLogic } from '../../player/PlayerLogic';
import { Proto, type Reply } from '../../proto/Proto';
import { RechargeLogic } from '../../shop/RechargeLogic';
import { Page } from '../../ui/framework/Page';
import { payOrSource, showCost, showSource } from '../../ui/widgets/costLine';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { showRewards } from '../../ui/widgets/showRewards';
import { TempleData } from '../TempleData';
import { ScoreOperation } from '../scoreRules';
import { TempleLogic } from '../TempleLogic';
import { drawScoreSkill, scoreIcon, scoreName } from './lines';

const { API } = Proto;
const FREE_FROM_TEXT = 709062;
const POWER_TEXT = 703087;
const GAIN_TEXT = 703088;
const PACK_TYPE = 2;
const UNLOCK_PACK = 10;
const STAR_PACK = 11;
const SCORES = [1, 2, 3, 4, 5, 6] as const;

enum DrumPage {
  NOT_ACTIVATED,
  ACTIVATED,
  HIGHEST,
}
enum Lock {
  CLOSED,
  CAN_OPEN,
  OPEN,
}

const levels = () => TemplateReader.getTemplateArray(TemplateReader.ZHANGU);
const packRow = (fun: number) => TemplateReader.getTemplateArray(TemplateReader.RECHARGE, { type: PACK_TYPE, fun })[0];

/** Texts for the attributes that a level of the war drum adds to those of the previous level. */
function gainTexts(index: number): string[] {
  const before = new Map(readProps(levels()[index - 1]?.prop).map((prop) => [prop.key, prop]));
  return readProps(levels()[index].prop).flatMap(({ key, share, flat }) => {
    const name = TemplateReader.getPropertyToName(key);
    const more = (share - (before.get(key)?.share ?? 0)) / 100;
    const plus = flat - (before.get(key)?.flat ?? 0);
    return [more > 0 && `${name} +${Math.ceil(more)}%`, plus > 0 && `${name} +${Math.ceil(plus)}`].filter(
      (line): line is string => !!line,
    );
  });
}

/** The war drum: its level, its attributes and its six musical scores. */
export class TempleDrumPart extends Page<'Temple/TempleDrumPart'> {
  private readonly gains = levels().map((_level, index) => gainTexts(index));
  private readonly drum = new Skeleton();
  private mayActivate = false;

  constructor() {
    super('Temple/TempleDrumPart');
    const { view } = this;
    view.getChild('lst_prop').setRenderer(this, this.drawLevel);
    view.getChild('lst_prop').numItems = this.gains.length;
    view.getChild('img_DrumIcon').node.addChild(this.drum);
    this.drum.scale.set(2.4);
    this.drum.load(BattleConfig.ZHANGU_SK_RES);
    view.getChild('text_RMB').text = TemplateReader.getLanguageById2(
      FREE_FROM_TEXT,
      numberSetting(Setting.DRUM_FREE_FROM),
    );
    view.getChild('btn_DrumUp').onClick(this, () => {
      if (this.mayActivate) PlayerLogic.sendUpgradeZhangu();
      else prompt(FREE_FROM_TEXT, numberSetting(Setting.DRUM_FREE_FROM));
    });
    view.getChild('btn_lvup').onClick(this, () => payOrSource(this.price) && PlayerLogic.sendUpgradeZhangu());
    view.getChild('com_cost').onClick(this, () => showSource(this.price, false));
    for (const [name, fun] of [
      ['btn_buy1', UNLOCK_PACK],
      ['btn_buy2', STAR_PACK],
    ] as const) {
      const row = packRow(fun);
      view.getChild(name).title = row ? `${row.symbol}${row.num}` : '';
      view.getChild(name).onClick(this, () => row && RechargeLogic.sendPlayerRechargeReq({ id: row.id }));
    }
    for (const score of SCORES) this.score(score).onClick(this, () => this.openScore(score));
  }

  private score(number: number) {
    return this.view.getChild(`btn_drumspectrum${number}` as 'btn_drumspectrum1');
  }

  private get price(): string {
    return levels()[CharData.DrumLv]?.cost ?? '';
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.setData();
    GameEventManager.on(GameEventType.TEMPLE_DRUMSPECTRUM, this, this.drawScores);
    GameEventManager.onMsg(API.ProtoPlayer_PlayerGetZhanguAddPowerReq, this, this.showPower);
    GameEventManager.onMsg(API.ProtoPlayer_PlayerRechargeReq, this, this.packBought);
    return true;
  }

  protected override belongingsChanged(): void {
    this.draw();
  }

  override onHide(): void {
    super.onHide();
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.TEMPLE_SPECTRUM_ACT);
  }

  setData(): void {
    const { view } = this;
    if (CharData.drumRedPoint()) {
      const temple = ManageBasis.classes.BuildData.getBuildInfoByBuildID(GameDataConfig.BUILD_ID_TEMPLE) as
        | { landID?: number }
        | null
        | undefined;
      GameEventManager.event(GameEventType.BUILD_UPDATE, { landID: temple?.landID });
    }
    fillRewards(view.getChild('lis_item1'), TemplateReader.getGameConfig(Setting.DRUM_PACK));
    fillRewards(view.getChild('lis_item2'), TemplateReader.getGameConfig(Setting.DRUM_STAR_PACK));
    view.getChild('lst_prop').refreshVirtualList();
    this.draw();
  }

  private draw(): void {
    this.showLevel();
    this.drawActivation();
    const hasScores = FunctionManage.inst.IsOpen(FunctionManageIdx.TEMPLE_DRUM_MUSIC);
    this.view.setPage('c_spectrum', hasScores);
    if (hasScores && TempleData.drumSpectrumDt) this.drawScores();
    else if (hasScores) TempleLogic.sendDrumSpectrumReq(0, ScoreOperation.GET, 0);
  }

  private drawLevel(index: number, row: UiOf<'Temple/drum_level'>): void {
    row.setPage('c_Show', index < CharData.DrumLv ? 0 : 1);
    const list = row.getChild('lst_prop');
    list.setRenderer(
      this,
      (i: number, line: UiOf<'Temple/gain_line'>) => (line.getChild('title').text = this.gains[index][i]),
    );
    list.numItems = this.gains[index].length;
    row.height = Math.max(44, 12 + 28 * Math.ceil(this.gains[index].length / 2));
  }

  private showsPacks(): boolean {
    if (GameConfig.iosVerify || SysGameConfig.NOSHOWPAYFLAG) return false;
    if (!CharData.DrumLv) return CharData.lv < numberSetting(Setting.DRUM_FREE_FROM);
    const row = packRow(STAR_PACK);
    return (
      !!row && CharData.DrumLv <= numberSetting(Setting.DRUM_STAR_PACK_UNTIL) && !RechargeLogic.getRechargeTimes(row.id)
    );
  }

  private showLevel(): void {
    const { view } = this;
    const lv = CharData.DrumLv;
    const row = levels()[Math.max(lv, 1) - 1];
    view.setPage('c_buy', this.showsPacks());
    view.setPage(
      'c_Show',
      !lv ? DrumPage.NOT_ACTIVATED : lv >= levels().length ? DrumPage.HIGHEST : DrumPage.ACTIVATED,
    );
    view.getChild('btn_lvup').showRedPoint(lv > 0 && CharData.canUpDrumpt());
    view.getChild('com_star').setPage('c_star', lv);
    view.getChild('text_DrumName').text = row.name;
    if (this.drum.animationName !== row.spineact) this.drum.play(row.spineact);
    const [first] = readProps(levels()[0].prop);
    const name = TemplateReader.getPropertyToName(first.key);
    view.getChild('text_banner4').text = TemplateReader.getLanguageById2(GAIN_TEXT, `${name} +${first.share / 100}%`);
    view.getChild('text_banner5').text = TemplateReader.getLanguageById2(GAIN_TEXT, `${name} +${first.flat}`);
    this.showPower();
    if (this.price) showCost(view.getChild('com_cost'), splitList(this.price)[0]);
    for (const [button, fun] of [
      ['btn_buy1', UNLOCK_PACK],
      ['btn_buy2', STAR_PACK],
    ] as const) {
      const row = packRow(fun);
      if (row)
        CharData.updateColorGoldButton(
          ColorGoldSwitchType.ColorGoldSwitchType_DEFAULT,
          row.id,
          view.getChild(button),
          row.num,
        );
    }
  }

  private showPower(): void {
    this.view.getChild('text_banner3').text = TemplateReader.getLanguageById2(
      POWER_TEXT,
      ComFunConfig.frameValue2(CharData.DrumPower),
    );
  }

  private drawActivation(): void {
    const isFree = CharData.lv >= numberSetting(Setting.DRUM_FREE_FROM);
    this.mayActivate = isFree;
    const button = this.view.getChild('btn_DrumUp');
    button.title = TemplateReader.getLanguageById(isFree || SysGameConfig.NOSHOWPAYFLAG ? Text.ACTIVATE : Text.PAY);
    button.showRedPoint(isFree);
  }

  private packBought(reply: Reply<'ProtoPlayer_PlayerRechargeReq'>): void {
    const id = Number(reply.info?.id);
    if (id && id === packRow(UNLOCK_PACK)?.id) showRewards(TemplateReader.getGameConfig(Setting.DRUM_PACK));
    if (id && id === packRow(STAR_PACK)?.id) showRewards(TemplateReader.getGameConfig(Setting.DRUM_STAR_PACK));
    this.setData();
  }

  // Buttons of the musical scores

  private drawScores(): void {
    for (const number of SCORES) {
      const button = this.score(number);
      const part = TempleData.drumSpectrumDt?.dts[number - 1];
      button.visible = !!part && FunctionManage.inst.IsOpen(FunctionManageIdx.TEMPLE_DRUM_MUSIC);
      if (!part) continue;
      const isOpen = TempleData.hasActSpectrum(number - 1);
      button.setPage(
        'c_lock',
        isOpen ? Lock.OPEN : TempleData.canSpectrumAct(number - 1) ? Lock.CAN_OPEN : Lock.CLOSED,
      );
      button.getChild('com_star').setPage('c_star', part.star);
      drawScoreSkill(button.getChild('com_skill'), part, part.star);
      button.title = scoreName(part.index);
      button.getChild('lod').url = scoreIcon(part.index);
      button.showRedPoint(TempleData.checkSpectrumRedPoint(part.index));
    }
  }

  private openScore(tab: number): void {
    const panel = TempleData.hasActSpectrum(tab - 1)
      ? PanelManageIdx.TEMPLE_DRUMSPECTRUM
      : PanelManageIdx.TEMPLE_SPECTRUM_ACT;
    openPanel(panel, { tab }, thenGuideDone());
  }
}
