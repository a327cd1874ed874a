import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { guideDone, thenGuideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import type { UiOf } from '../../engine/ui/UiComponent';
import { BagData } from '../../items/BagData';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { Page } from '../../ui/framework/Page';
import { CommonLabelController } from '../../ui/widgets/CommonLabelController';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { ARTIFACTS } from '../artifactRules';
import { attributesAt, costOfNext, levelsAtOnce } from '../artifactLevels';
import { TempleArtifactLogic as Artifacts } from '../TempleArtifactLogic';
import { drawGain, readSum, sumName } from './lines';

const { API } = Proto;
const MOST_LEVELS_AT_ONCE = 5;
/** Milliseconds in which the experience bar runs through all gained levels. */
const BAR_RUN_MS = 450;
const BAR_FILL_MS = 150;
const BAR_DELAY_MS = 20;

enum State {
  NEXT,
  OPEN,
  LOCKED,
}

const itemOf = (cost: string) => Number(cost.split(':')[1]);
const countOf = (cost: string) => Number(cost.split(':')[2]);

/** The nine artifacts and their common level. */
export class TempleArtifact extends Page<'Temple/com_weaponMain'> {
  /** Replies after which the red dots of the artifacts can change. */
  static readonly _msgID = [
    API.ProtoWeapon_WeaponInlayReq,
    API.ProtoWeapon_WeaponOnKeyInlayReq,
    API.ProtoWeapon_WeaponSwallowReq,
    API.ProtoWeapon_WeaponPushStoneInfoReq,
    API.ProtoWeapon_WeaponQuenchingReq,
    API.ProtoWeapon_WeaponUpgradeStarReq,
  ];

  private levelPast = 0;
  private lastLv = 0;
  private lastExp = 0;
  private canClick = true;
  private levelItem = 0;
  private levelPrice = 0;
  private propObject: string[] = [];

  constructor() {
    super('Temple/com_weaponMain');
    this.name = 'TempleArtifact';
    const { view } = this;
    view
      .getChild('lst_propSpirit')
      .setRenderer(this, (i: number, row: UiOf<'Temple/value_line'>) => drawGain(row, ...readSum(this.propObject[i])));
    view.getChild('btn_prop').onClick(this, () => openPanel(PanelManageIdx.TEMPLE_ARTIFACT_PROPS));
    view
      .getChild('btn_shop')
      .onClick(this, () => openPanel(PanelManageIdx.SHOP_DLG, { tab: GameDataConfig.SHOP_TYPE_FB_DW }));
    view.getChild('btn_add').onClick(this, this.raiseOneLevel);
    view.getChild('btn_addFive').onClick(this, this.raiseSeveralLevels);
    for (const name of ['text_cost', 'text_costFive'] as const)
      view
        .getChild(name)
        .onClick(this, () => openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: this.levelItem }));
    ARTIFACTS.forEach((id, i) => this.button(i).onClick(this, () => this.openArtifact(id, i + 1)));
  }

  private button(index: number) {
    return this.view.getChild(`btn_item_${index + 1}` as 'btn_item_1');
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.canClick = true;
    this.setData(true);
    this.view.setPage('singleClick', 0);
    this.view.getChild('btn_shop').visible = FunctionManage.inst.IsOpen(FunctionManageIdx.INSTANCE_DW);
    GameEventManager.onMsg(API.ProtoWeapon_WeaponUseItemUpLvReq, this, () => this.setData());
    for (const code of TempleArtifact._msgID) GameEventManager.onMsg(code, this, this.drawDots);
    GameEventManager.on(GameEventType.TEMPLE_ARTIFACT, this, this.drawButtons);
    return true;
  }

  protected override belongingsChanged(): void {
    this.drawCosts();
    this.drawButtons();
  }

  override onHide(): void {
    super.onHide();
    timer.clearAll(this);
    Tween.clearAll(this.view.getChild('bar_exp'));
    this.canClick = true;
    const temple = ManageBasis.classes.BuildData.getBuildInfoByBuildID(GameDataConfig.BUILD_ID_TEMPLE) as
      | { landID?: number }
      | null
      | undefined;
    GameEventManager.event(GameEventType.BUILD_UPDATE, { landID: temple?.landID });
  }

  setData(immediate = false): void {
    const { view } = this;
    const lv = Artifacts.ArtiLv;
    if (this.levelPast && lv > this.levelPast) this.celebrate(this.levelPast, lv);
    this.propObject = attributesAt(lv);
    this.drawLevel(immediate);
    view.getChild('lst_propSpirit').numItems = this.propObject.length;
    const cost = costOfNext(lv);
    this.levelItem = itemOf(cost);
    this.levelPrice = countOf(cost);
    for (const name of ['text_cost', 'text_costFive'] as const)
      ComSlot.setComSlot(view.getChild(name).getChild('icon'), cost, false).setOnClick(false);
    this.drawCosts();
    this.drawButtons();
  }

  /** Plays the level-up effect and shows the gained attributes as floating texts. */
  private celebrate(past: number, lv: number): void {
    this.levelPast = lv;
    const clip = this.view.getChild('ani_godWeapon');
    clip.visible = true;
    clip.setPlaySettings(
      0,
      -1,
      1,
      -1,
      Callback.of(null, () => (clip.visible = false)),
    );
    clip.playing = true;
    const before = new Map(Artifacts.getFundProp(past).map(([sum, name]) => [name, sum]));
    const aryItem = Artifacts.getFundProp(lv).flatMap(([{ per, base }, name]) => {
      const old = before.get(name) ?? { per: 0, base: 0 };
      const share = per - old.per ? `${(per - old.per) / 100}%` : '';
      const flat = base - old.base ? String(base - old.base) : '';
      if (!share && !flat) return [];
      const des = `${sumName(name)} +${[share, flat].filter(Boolean).join(' +')}`;
      return [{ des, moveType: 0, propertyID: TemplateReader.getPropertyID(name.split(':')[0]) }];
    });
    if (!aryItem.length) return;
    const place = this.view.getChild('g_prop_pos').localToStage(0, 0);
    CommonLabelController.addController({
      strConName: 'Com_FloatText',
      strTxName: 'fadeIn',
      x: place.x,
      y: place.y,
      mapParam: { aryItem },
    });
  }

  private drawLevel(immediate: boolean): void {
    const { view } = this;
    const { ArtiLv, ArtiExp } = Artifacts;
    const bar = view.getChild('bar_exp');
    const isTop = ArtiLv >= Artifacts.getMaxLevel();
    const need = Artifacts.getArtifactLv(ArtiLv + 1)?.exp ?? 1;
    view.getChild('text_level').text = TemplateReader.getLanguageById2(Text.BUILDING_LEVEL, ArtiLv);
    view.getChild('text_cost').visible = !isTop;
    view.getChild('btn_add').enabled = !isTop;
    if (isTop || immediate) {
      bar.max = isTop ? 1 : need;
      bar.value = isTop ? 1 : ArtiExp;
      bar.getChild('title').text = isTop ? 'MAX' : `${ArtiExp}/${need}`;
    } else if (this.canClick) this.runBar(ArtiLv - this.lastLv, need);
    this.lastExp = ArtiExp;
    this.lastLv = ArtiLv;
  }

  /** Fills the bar once for each gained level, then up to the current experience. */
  private runBar(gained: number, need: number): void {
    const bar = this.view.getChild('bar_exp');
    const { ArtiExp } = Artifacts;
    const each = BAR_RUN_MS / (gained + 1);
    const last = gained > 0 ? each : BAR_FILL_MS;
    const start = Math.max(gained, 0) * each + BAR_DELAY_MS;
    this.canClick = false;
    bar.getChild('title').text =
      gained <= 0 && this.lastExp >= ArtiExp ? TemplateReader.getLanguageById(Text.UPGRADE) : `${ArtiExp}/${need}`;
    for (let i = 0; i < gained; i++)
      timer.once(i * each + 1, { owner: this, i }, () => {
        bar.value = 0;
        bar.tweenValue(bar.max, each * 0.7);
      });
    timer.once(start, this, () => {
      bar.max = need;
      bar.value = gained > 0 ? 0 : bar.value;
      bar.tweenValue(ArtiExp, last);
    });
    timer.once(start + last, this, this.barFinished);
  }

  private barFinished(): void {
    const bar = this.view.getChild('bar_exp');
    bar.getChild('title').text = `${Artifacts.ArtiExp}/${bar.max}`;
    this.canClick = true;
    if (SysGameConfig.GUIDE_ONGOING) guideDone();
  }

  private severalSteps(): { steps: number; price: number } {
    return levelsAtOnce(BagData.inst.getItemNum(this.levelItem), Artifacts.ArtiLv);
  }

  private drawCosts(): void {
    const { view } = this;
    const price = this.severalSteps().price;
    const isTop = Artifacts.ArtiLv >= Artifacts.getMaxLevel();
    view.getChild('text_cost').getChild('title').text = ComFunConfig.frameColorCurrItem(
      this.levelItem,
      this.levelPrice,
    );
    view.getChild('text_costFive').getChild('title').text = ComFunConfig.frameColorCurrItem(this.levelItem, price);
    view.getChild('text_costFive').visible = !isTop;
    view.getChild('btn_add').showRedPoint(!isTop && Artifacts.redForCanUp());
    const more = view.getChild('btn_addFive');
    more.title = TemplateReader.getLanguageById2(
      Text.RAISE_TIMES,
      isTop ? MOST_LEVELS_AT_ONCE : this.severalSteps().steps,
    );
    more.enabled = !isTop;
    more.showRedPoint(!isTop && BagData.inst.getItemNum(this.levelItem) >= price);
  }

  private drawButtons(): void {
    ARTIFACTS.forEach((id, i) => {
      const row = TemplateReader.getTemplateById(TemplateReader.TEMPLE_WEAPON, id);
      if (!row) return;
      const button = this.button(i);
      const isOpen = CharData.lv >= row.needlv;
      const isNext = !isOpen && (i === 0 || CharData.lv >= Artifacts.getArtiLvById(ARTIFACTS[i - 1]));
      button.getChild('lod_godWeapon').url = ResConfig.getIconTempleWeaponUrl(id);
      button.setPage('c_type', row.country);
      button.setPage('c_state', isOpen ? State.OPEN : isNext ? State.NEXT : State.LOCKED);
      button.getChild('text_name').text = row.name;
      button.getChild('text_num').text = String(Artifacts.getTemple(id));
      button.getChild('text_limite').text = TemplateReader.getLanguageById2(Text.FROM_LEVEL, row.needlv);
    });
    this.drawDots();
  }

  private drawDots(): void {
    ARTIFACTS.forEach((id, i) => (this.button(i).getChild('red_dot').visible = Artifacts.getALLSingleRed(id)));
  }

  private raiseOneLevel(): void {
    if (!this.canClick) return;
    this.levelPast = this.lastLv = Artifacts.ArtiLv;
    if (BagData.inst.getItemNum(this.levelItem) < this.levelPrice) this.showItemSource(this.levelPrice);
    else Artifacts.sendWeaponItemLv();
  }

  private raiseSeveralLevels(): void {
    if (!this.canClick) return;
    this.levelPast = this.lastLv = Artifacts.ArtiLv;
    if (BagData.inst.getItemNum(this.levelItem) < this.severalSteps().price)
      this.showItemSource(this.severalSteps().price);
    else Artifacts.sendWeaponItemLv(this.severalSteps().steps);
  }

  private showItemSource(demandNum: number): void {
    openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: this.levelItem, demandNum });
  }

  private openArtifact(id: number, idx: number): void {
    if (CharData.lv >= Artifacts.getArtiLvById(id))
      openPanel(PanelManageIdx.TEMPLE_ARTIFACT_DETAIL, { id, idx }, thenGuideDone());
    else prompt(Text.NOT_OPEN_YET);
  }
}
