import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { guideDone, thenGuideDone } from '../../core/guide';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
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
import { redrawTempleInCity } from './templeBuilding';

const { API } = Proto;
const MOST_LEVELS_AT_ONCE = 5;
/** Milliseconds in which the experience bar runs through all gained levels. */
const BAR_RUN_MS = 450;
const BAR_FILL_MS = 150;
/** Share of a level's time in which the bar fills. Then it stands full until the next level begins. */
const FILLING_SHARE = 0.7;
const BAR_DELAY_MS = 20;

enum State {
  NEXT,
  OPEN,
  LOCKED,
}

/** Page of the controller `singleClick` when the page opens. */
const NOT_CLICKED = 0;

/** Floating texts for the attributes that the artifacts' common level has gained, such as "Attack +1% +20". */
function gainsBetween(previousLevel: number, newLevel: number) {
  // `attribute` is "key:kind", such as "atk:11".
  const previousSums = new Map(Artifacts.getFundProp(previousLevel).map(([sum, attribute]) => [attribute, sum]));
  return Artifacts.getFundProp(newLevel).flatMap(([sum, attribute]) => {
    const previous = previousSums.get(attribute) ?? { per: 0, base: 0 };
    const percentGain = (sum.per - previous.per) / 100;
    const flatGain = sum.base - previous.base;
    if (!percentGain && !flatGain) return [];
    const gain = [percentGain && `+${percentGain}%`, flatGain && `+${flatGain}`].filter(Boolean).join(' ');
    const [key] = attribute.split(':');
    return [{ des: `${sumName(attribute)} ${gain}`, moveType: 0, propertyID: TemplateReader.getPropertyID(key) }];
  });
}

/**
 * The nine artifacts and their common level, which the player raises with items. After each payment, `setData` draws the
 * page, and the experience bar runs to its new value (`runBar`). Taps that raise the level are ignored meanwhile.
 */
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

  /** Level when the player last tapped a button that raises it; 0 before. */
  private levelPast = 0;
  /** Level and experience that the bar shows. */
  private lastLv = 0;
  private lastExp = 0;
  /** False while the experience bar runs: taps that raise the level are ignored. */
  private canClick = true;
  /** Id and number of the items that the next level costs. */
  private levelItem = 0;
  private levelPrice = 0;
  /** Attributes of the present level, such as "atk_100_20_11". */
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

  /** Shows the artifacts and the common level, and keeps both up to date. */
  override onDisplay(): boolean {
    super.onDisplay();
    this.canClick = true;
    const isWithoutAnimation = true;
    this.setData(isWithoutAnimation);
    this.view.setPage('singleClick', NOT_CLICKED);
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
    redrawTempleInCity();
  }

  /** Draws the page when it opens (`immediate`), and after the player has paid for experience: then the bar runs. */
  setData(immediate = false): void {
    const { view } = this;
    const { levelPast: levelAtLastTap } = this;
    const { ArtiLv: level } = Artifacts;
    const hasTapped = levelAtLastTap > 0;
    if (hasTapped && level > levelAtLastTap) this.celebrate(levelAtLastTap, level);
    this.propObject = attributesAt(level);
    this.drawLevel(immediate);
    view.getChild('lst_propSpirit').numItems = this.propObject.length;

    // "type:id:count"
    const cost = costOfNext(level);
    const [, item, count] = cost.split(':');
    this.levelItem = Number(item);
    this.levelPrice = Number(count);
    for (const name of ['text_cost', 'text_costFive'] as const)
      ComSlot.setComSlot(view.getChild(name).getChild('icon'), cost, false).setOnClick(false);
    this.drawCosts();
    this.drawButtons();
  }

  /** Plays the level-up effect and shows the gained attributes as floating texts. */
  private celebrate(previousLevel: number, newLevel: number): void {
    this.levelPast = newLevel;
    this.view.getChild('ani_godWeapon').playOnce();
    const aryItem = gainsBetween(previousLevel, newLevel);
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

  /** Shows the common level and its experience. The bar runs to new experience unless `immediate` is true. */
  private drawLevel(immediate: boolean): void {
    const { view } = this;
    const { ArtiLv: level, ArtiExp: experience } = Artifacts;
    const isTop = level >= Artifacts.getMaxLevel();
    view.getChild('text_level').text = TemplateReader.getLanguageById2(Text.BUILDING_LEVEL, level);
    view.getChild('text_cost').visible = !isTop;
    view.getChild('btn_add').enabled = !isTop;
    const neededExperience = Artifacts.getArtifactLv(level + 1)?.exp ?? 1;
    const { canClick: isBarStill } = this;
    if (isTop) this.setBar(1, 1, 'MAX');
    else if (immediate) this.setBar(experience, neededExperience, `${experience}/${neededExperience}`);
    // If the bar is still running, its text is corrected at the end.
    else if (isBarStill) this.runBar(level - this.lastLv, neededExperience);
    // `runBar` compares the next gain with these values.
    this.lastExp = experience;
    this.lastLv = level;
  }

  private setBar(value: number, max: number, title: string): void {
    const bar = this.view.getChild('bar_exp');
    bar.max = max;
    bar.value = value;
    bar.getChild('title').text = title;
  }

  /** Fills the bar once for each gained level, then up to the current experience. */
  private runBar(gainedLevels: number, neededExperience: number): void {
    const { ArtiExp: experience } = Artifacts;
    const bar = this.view.getChild('bar_exp');
    const hasNewLevel = gainedLevels > 0;
    const hasGained = hasNewLevel || experience > this.lastExp;
    this.canClick = false;
    bar.getChild('title').text = hasGained
      ? `${experience}/${neededExperience}`
      : TemplateReader.getLanguageById(Text.UPGRADE);

    const msPerFill = BAR_RUN_MS / (gainedLevels + 1);
    for (let i = 0; i < gainedLevels; i++)
      timer.once(i * msPerFill + 1, null, () => {
        bar.value = 0;
        bar.tweenValue(bar.max, msPerFill * FILLING_SHARE);
      });
    const lastFillStart = gainedLevels * msPerFill + BAR_DELAY_MS;
    const lastFillMs = hasNewLevel ? msPerFill : BAR_FILL_MS;
    timer.once(lastFillStart, this, () => {
      bar.max = neededExperience;
      if (hasNewLevel) bar.value = 0;
      bar.tweenValue(experience, lastFillMs);
    });
    timer.once(lastFillStart + lastFillMs, this, this.barFinished);
  }

  private barFinished(): void {
    const bar = this.view.getChild('bar_exp');
    bar.getChild('title').text = `${Artifacts.ArtiExp}/${bar.max}`;
    this.canClick = true;
    if (SysGameConfig.GUIDE_ONGOING) guideDone();
  }

  /** What the button for several levels offers: how many levels, and their price in items. */
  private severalLevels(): { levels: number; price: number } {
    const { steps: levels, price } = levelsAtOnce(BagData.inst.getItemNum(this.levelItem), Artifacts.ArtiLv);
    return { levels, price };
  }

  /** Shows the prices of one and of several levels, and red dots on the buttons that the player can pay for. */
  private drawCosts(): void {
    const isTop = Artifacts.ArtiLv >= Artifacts.getMaxLevel();
    const price = this.view.getChild('text_cost').getChild('title');
    price.text = ComFunConfig.frameColorCurrItem(this.levelItem, this.levelPrice);
    this.view.getChild('btn_add').showRedPoint(!isTop && Artifacts.redForCanUp());

    // At the highest level, only a disabled button remains.
    const { levels, price: priceOfSeveral } = this.severalLevels();
    const cost = this.view.getChild('text_costFive');
    cost.getChild('title').text = ComFunConfig.frameColorCurrItem(this.levelItem, priceOfSeveral);
    cost.visible = !isTop;
    const button = this.view.getChild('btn_addFive');
    button.title = TemplateReader.getLanguageById2(Text.RAISE_TIMES, isTop ? MOST_LEVELS_AT_ONCE : levels);
    button.enabled = !isTop;
    button.showRedPoint(!isTop && BagData.inst.getItemNum(this.levelItem) >= priceOfSeveral);
  }

  /** Artifacts are unlocked one after the other by the player's level. */
  private stateOf(position: number): State {
    const isUnlocked = (artifact: number) => CharData.lv >= Artifacts.getArtiLvById(artifact);
    if (isUnlocked(ARTIFACTS[position])) return State.OPEN;
    const isNextToUnlock = position === 0 || isUnlocked(ARTIFACTS[position - 1]);
    return isNextToUnlock ? State.NEXT : State.LOCKED;
  }

  /** Draws the nine artifacts: the level of their skill, or from which level of the player on they are unlocked. */
  private drawButtons(): void {
    ARTIFACTS.forEach((id, i) => {
      const row = TemplateReader.getTemplateById(TemplateReader.TEMPLE_WEAPON, id);
      if (!row) return;
      const button = this.button(i);
      button.getChild('lod_godWeapon').url = ResConfig.getIconTempleWeaponUrl(id);
      button.setPage('c_type', row.country);
      button.setPage('c_state', this.stateOf(i));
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
    const { levels, price } = this.severalLevels();
    if (BagData.inst.getItemNum(this.levelItem) < price) this.showItemSource(price);
    else Artifacts.sendWeaponItemLv(levels);
  }

  private showItemSource(demandNum: number): void {
    openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: this.levelItem, demandNum });
  }

  private openArtifact(id: number, position: number): void {
    if (CharData.lv >= Artifacts.getArtiLvById(id))
      openPanel(PanelManageIdx.TEMPLE_ARTIFACT_DETAIL, { id, idx: position }, thenGuideDone());
    else prompt(Text.NOT_OPEN_YET);
  }
}
