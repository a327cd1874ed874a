import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { BagData } from '../../items/BagData';
import { Proto } from '../../proto/Proto';
import { Page } from '../../ui/framework/Page';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { ARTIFACTS } from '../artifactRules';
import { attributesAt, costOfNext, levelsAtOnce, MOST_LEVELS_AT_ONCE } from '../artifactLevels';
import { TempleArtifactLogic as Artifacts } from '../TempleArtifactLogic';
import { drawGain, readSum, sumName } from './lines';
import { redrawTempleInCity } from './templeBuilding';
import { ArtifactLevelBar } from './ArtifactLevelBar';
import { CommonLabelController } from '../../ui/widgets/CommonLabelController';
import type { PointData } from 'pixi.js';
import { thenGuideDone } from '../../core/guide';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { CharData } from '../../player/CharData';
import { numberedName } from '../../core/numberedName';

const { API } = Proto;
/** Page of the controller `singleClick` when the page opens. */
const NOT_CLICKED = 0;

/**
 * The nine artifacts and their common level, which the player raises with items. After each payment, `setData` draws the
 * page, and the experience bar runs to its new value. The player cannot pay again meanwhile.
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

  /** Level when the player last tapped a button that raises it; 0 before. `setData` shows the levels gained since. */
  private levelPast = 0;
  private readonly levelBar = new ArtifactLevelBar(this.view.getChild('bar_exp'));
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
    view.getChild('btn_add').onClick(this, () => this.raise(this.levelPrice));
    view.getChild('btn_addFive').onClick(this, () => {
      const { levels, price } = this.severalLevels();
      this.raise(price, levels);
    });
    for (const name of ['text_cost', 'text_costFive'] as const)
      view
        .getChild(name)
        .onClick(this, () => openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: this.levelItem }));
    ARTIFACTS.forEach((_id, i) => this.button(i).onClick(this, () => openArtifact(i)));
  }

  /** Shows the artifacts and the common level, and keeps both up to date. */
  override onDisplay(): boolean {
    super.onDisplay();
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
    this.levelBar.stop();
    redrawTempleInCity();
  }

  /**
   * Draws the page when it opens (`immediate`), and after the player has paid for experience. Then the bar runs up to
   * the new value.
   */
  setData(immediate = false): void {
    const { view } = this;
    const { ArtiLv: level } = Artifacts;
    const hasGainedLevel = this.levelPast > 0 && level > this.levelPast;
    if (hasGainedLevel) {
      view.getChild('ani_godWeapon').playOnce();
      showGains(this.levelPast, level, view.getChild('g_prop_pos').localToStage(0, 0));
      this.levelPast = level;
    }

    const isTop = level >= Artifacts.getMaxLevel();
    view.getChild('text_level').text = TemplateReader.getLanguageById2(Text.BUILDING_LEVEL, level);
    view.getChild('text_cost').visible = !isTop;
    view.getChild('btn_add').enabled = !isTop;
    this.levelBar.update({ isAnimated: !immediate });
    this.propObject = attributesAt(level);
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

  /** What the button for several levels offers: how many levels, and their price in items. */
  private severalLevels(): { levels: number; price: number } {
    return levelsAtOnce(BagData.inst.getItemNum(this.levelItem), Artifacts.ArtiLv);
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

  /** Pays for one level, or for `levels` levels together. If the player has too few items, shows where he finds more. */
  private raise(price: number, levels?: number): void {
    if (!this.levelBar.canClick) return;
    this.levelPast = Artifacts.ArtiLv;
    // The reply calls `setData`.
    if (BagData.inst.getItemNum(this.levelItem) >= price) Artifacts.sendWeaponItemLv(levels);
    else openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: this.levelItem, demandNum: price });
  }

  // The nine artifacts

  private button(index: number) {
    return this.view.getChild(numberedName('btn_item_', index + 1));
  }

  private drawButtons(): void {
    ARTIFACTS.forEach((_id, i) => drawArtifact(this.button(i), i));
    this.drawDots();
  }

  private drawDots(): void {
    ARTIFACTS.forEach((id, i) => (this.button(i).getChild('red_dot').visible = Artifacts.getALLSingleRed(id)));
  }
}

/**
 * Shows what the artifacts have gained between two common levels, as texts that float up from a place on the screen.
 */
function showGains(previousLevel: number, newLevel: number, place: PointData): void {
  const aryItem = gainsBetween(previousLevel, newLevel);
  if (!aryItem.length) return;
  CommonLabelController.addController({
    strConName: 'Com_FloatText',
    strTxName: 'fadeIn',
    x: place.x,
    y: place.y,
    mapParam: { aryItem },
  });
}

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

/** Pages of the controller `c_state`. Artifacts are unlocked one after the other by the player's level. */
enum State {
  NEXT,
  OPEN,
  LOCKED,
}

/** Draws an artifact: the level of its skill, or from which level of the player on it is unlocked. */
function drawArtifact(button: UiOf<'Temple/artifact'>, position: number): void {
  const id = ARTIFACTS[position];
  const row = TemplateReader.getTemplateById(TemplateReader.TEMPLE_WEAPON, id);
  if (!row) return;
  button.getChild('lod_godWeapon').url = ResConfig.getIconTempleWeaponUrl(id);
  button.setPage('c_type', row.country);
  button.setPage('c_state', stateOf(position));
  button.getChild('text_name').text = row.name;
  const skillLevel = Artifacts.getTemple(id);
  button.getChild('text_num').text = String(skillLevel);
  button.getChild('text_limite').text = TemplateReader.getLanguageById2(Text.FROM_LEVEL, row.needlv);
}

function stateOf(position: number): State {
  if (isUnlocked(position)) return State.OPEN;
  const isNextToUnlock = position === 0 || isUnlocked(position - 1);
  return isNextToUnlock ? State.NEXT : State.LOCKED;
}

const isUnlocked = (position: number) => CharData.lv >= Artifacts.getArtiLvById(ARTIFACTS[position]);

/** Opens the details of an artifact, if it is unlocked. */
function openArtifact(position: number): void {
  if (isUnlocked(position))
    openPanel(PanelManageIdx.TEMPLE_ARTIFACT_DETAIL, { id: ARTIFACTS[position], idx: position + 1 }, thenGuideDone());
  else prompt(Text.NOT_OPEN_YET);
}
