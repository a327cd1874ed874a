import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { skillName } from '../../core/names';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import type { RowOf } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { BagData } from '../../items/BagData';
import { CharData } from '../../player/CharData';
import { PlayerLogic } from '../../player/PlayerLogic';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { showBeast } from '../../ui/widgets/showBeast';
import { canActivate, extraSkill, isActive, activationItem, itemsNeeded, starOf, listedBeasts } from './beasts';
import { drawSkill } from './lines';

const { API } = Proto;

/** Pages of the controller `c_Show`: the button below the shown beast. */
enum Page {
  ACTIVATE,
  RIDE,
  RIDDEN,
  NOTHING,
}

enum SkillArea {
  SHOWN,
  HIDDEN,
}

type Beast = RowOf<'Horse'>;

/**
 * All god beasts. The player activates a beast with a number of items of its kind, and can then ride it. `show` selects a
 * beast and draws its picture, its price, its skill and the button for what the player can do with it. Beasts that can be
 * activated are at the top of the list; the order changes only when it must (`belongingsChanged`).
 */
export class GodBeastlllustrationPopup extends QF_Window<'Temple/GodBeastlllustrationPopup'> {
  private beasts: Beast[] = [];
  private index = 0;

  constructor() {
    super('Temple/GodBeastlllustrationPopup');
    const { view } = this;
    const list = view.getChild('lst_item');
    list.setRenderer(this, this.draw);
    list.on('clickitem', this, () => this.show(list.selectedIndex));
    view.getChild('btn_Activation_ltx').onClick(this, this.activate);
    view.getChild('btn_huanhua').onClick(this, () => PlayerLogic.sendChangeMount(this.beast.id));
    view
      .getChild('btn_skill1')
      .onClick(this, () =>
        openPanel(PanelManageIdx.TEMPLE_GODBEAST_EX_SKILLPOP, { horseId: this.beast.id, star: starOf(this.beast.id) }),
      );
  }

  private get beast(): Beast {
    return this.beasts[this.index];
  }

  /** Shows the beast whose id is `record.tab`, or else the one that the player rides. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    this.beasts = listedBeasts();
    const requestedIndex = this.beasts.findIndex(({ id }) => id === Number(record?.tab));
    const isRequested = requestedIndex >= 0;
    const list = this.view.getChild('lst_item');
    // The page that contains the game can hide everything that costs money.
    const { NOSHOWPAYFLAG: arePaymentsHidden } = SysGameConfig;
    const showsOnlyFirst = arePaymentsHidden && !isRequested;
    list.numItems = showsOnlyFirst ? 1 : this.beasts.length;
    this.show(isRequested ? requestedIndex : this.riddenIndex);
    GameEventManager.onMsg(API.ProtoPlayer_PlayerActiveMountReq, this, () => this.beastActivated());
    GameEventManager.onMsg(API.ProtoPlayer_PlayerChangeMountReq, this, () => this.show(this.index));
    return true;
  }

  /** Lists all beasts in their new order. */
  private beastActivated(): void {
    this.beasts = listedBeasts();
    this.view.getChild('lst_item').numItems = this.beasts.length;
    this.show(this.riddenIndex);
  }

  /** Index of the ridden beast among the shown rows; 0 if no row shows it. */
  private get riddenIndex(): number {
    const shownBeasts = this.beasts.slice(0, this.view.getChild('lst_item').numItems);
    return Math.max(
      0,
      shownBeasts.findIndex(({ id }) => id === CharData.mount.Sel),
    );
  }

  /**
   * The button activates a beast, or lets the player ride it. While god beasts are locked, those that no item activates
   * have no button.
   */
  private pageOf(beast: Beast): Page {
    if (isActive(beast)) return beast.id === CharData.mount.Sel ? Page.RIDDEN : Page.RIDE;
    const isUnlocked = FunctionManage.inst.IsOpen(FunctionManageIdx.TEMPLE_GODBEAST);
    return activationItem(beast) || isUnlocked ? Page.ACTIVATE : Page.NOTHING;
  }

  /** Selects a beast of the list and shows its picture, its description and its skill. */
  private show(index: number): void {
    const { view } = this;
    this.index = index;
    view.getChild('lst_item').selectedIndex = index;
    if (!this.beasts.length) {
      view.setPage('c_Show', Page.NOTHING);
      view.setPage('c_skill', SkillArea.HIDDEN);
      return;
    }
    const { beast } = this;
    // The two columns contain the scale and the offset of the picture in this window.
    showBeast(view.getChild('lod_icon'), beast, beast.tem_sc_xy2, beast.tem_dev_xy2);
    view.getChild('text_Name').text = beast.name;
    view.getChild('com_des').title = beast.desc;
    // The grade of the beast, from "B" to "SSS".
    ComFunConfig.getzZICON(view.getChild('lod_quality'), beast.quality);

    // How many of the items that activate the beast the player has, and how many he needs.
    const cost = view.getChild('com_cost');
    cost.visible = activationItem(beast) > 0;
    if (cost.visible) {
      ComSlot.setComSlot(cost.getChild('icon'), beast.assembleItem, false).setOnClick(false);
      const ownedItems = BagData.inst.getItemNum(activationItem(beast));
      cost.title = ComFunConfig.frameAbridgeColorCurrAndNeed(ownedItems, itemsNeeded(beast));
    }

    view.setPage('c_Show', this.pageOf(beast));
    this.showSkill(beast);
  }

  /** Shows the additional skill that the beast has at its stars, or the first one that it can gain. */
  private showSkill(beast: Beast): void {
    const { view } = this;
    // 0 for a beast that is not active yet.
    const star = starOf(beast.id);
    const skill = extraSkill(beast.id, star)?.skId;
    view.setPage('c_skill', skill ? SkillArea.SHOWN : SkillArea.HIDDEN);
    if (!skill) return;
    drawSkill(view.getChild('btn_main_skill').getChild('comSlot'), skill, star);
    view.getChild('text_skill_Name').text = skillName(skill);
    // The skills of a beast without a star have level 1.
    const skillLevel = star + 1;
    view.getChild('com_skill_des').title = HeroData.getSkillCommonDesc(skill, skillLevel);
  }

  /**
   * Updates the list after the player has gained or used up items. The selected beast stays selected; if it is no longer
   * listed, the first one is.
   */
  protected override belongingsChanged(): void {
    const selectedId = this.beasts.at(this.index)?.id;
    const list = this.view.getChild('lst_item');
    // A list with only the first beast, see `onDisplay`, does not become longer.
    const showsAll = list.numItems === this.beasts.length;

    // The order changes only if some beasts can be activated now that are not at the top of the list.
    const sortedBeasts = listedBeasts();
    const hasOtherBeasts = sortedBeasts.length !== this.beasts.length;
    const isTopOutdated = () =>
      sortedBeasts.filter(canActivate).some((beast, position) => beast.id !== this.beasts[position].id);
    if (hasOtherBeasts || isTopOutdated()) this.beasts = sortedBeasts;

    if (showsAll) list.numItems = this.beasts.length;
    else list.refreshVirtualList();
    const shownBeasts = this.beasts.slice(0, list.numItems);
    const selectedIndex = shownBeasts.findIndex((beast) => beast.id === selectedId);
    this.show(Math.max(0, selectedIndex));
  }

  /** Draws a listed beast. For an inactive one, the colour of the number shows whether the player has enough items. */
  private draw(index: number, row: UiOf<'Temple/beast_slot'>): void {
    const beast = this.beasts[index];
    row.getChild('lod_bg').url = `ui://Common/slot_${beast.quality}`;
    row.getChild('loader_content').url = ResConfig.getHourseHeadUrl(beast.id);
    const name = row.getChild('text_horseName');
    name.text = beast.name;
    name.color = ResConfig.getTxtQulityColor(beast.quality + 1);
    // The grade of the beast, from "B" to "SSS".
    ComFunConfig.getzZICON(row.getChild('lod_quality'), beast.quality);
    const ownedItems = BagData.inst.getItemNum(activationItem(beast));
    const { RGB_C_JINGSHIHONGColor: red, RGB_C_ZiSeManZuLvColor: green } = GameDataConfig;
    const colour = ownedItems < itemsNeeded(beast) ? red : green;
    row.getChild('text_num').text = isActive(beast) ? '' : `[color=${colour}]${ownedItems}[/color]`;
    row.showRedPoint(canActivate(beast));
  }

  private activate(): void {
    const { beast } = this;
    if (canActivate(beast)) PlayerLogic.sendActiveMount(beast.id);
    else
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, {
        itemID: activationItem(beast),
        demandNum: itemsNeeded(beast),
      });
  }
}
