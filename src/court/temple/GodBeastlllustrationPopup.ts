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

enum Page {
  ACTIVATE,
  RIDE,
  RIDDEN,
  NOTHING,
}

type Beast = RowOf<'Horse'>;

/** All god beasts: how each one is activated, and which one the player rides. */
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

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    this.sort();
    const requestedIndex = this.beasts.findIndex(({ id }) => id === Number(record?.tab));
    const list = this.view.getChild('lst_item');
    list.numItems = requestedIndex < 0 && SysGameConfig.NOSHOWPAYFLAG ? 1 : this.beasts.length;
    this.show(requestedIndex < 0 ? this.ridden : requestedIndex);
    GameEventManager.onMsg(API.ProtoPlayer_PlayerActiveMountReq, this, () => {
      this.sort();
      list.numItems = this.beasts.length;
      this.show(this.ridden);
    });
    GameEventManager.onMsg(API.ProtoPlayer_PlayerChangeMountReq, this, () => this.show(this.index));
    return true;
  }

  /** Index of the ridden beast among the shown rows; 0 if no row shows it. */
  private get ridden(): number {
    const shownBeasts = this.beasts.slice(0, this.view.getChild('lst_item').numItems);
    return Math.max(
      0,
      shownBeasts.findIndex(({ id }) => id === CharData.mount.Sel),
    );
  }

  private sort(): void {
    this.beasts = listedBeasts();
  }

  private show(index: number): void {
    const { view } = this;
    this.index = index;
    view.getChild('lst_item').selectedIndex = index;
    if (!this.beasts.length) {
      view.setPage('c_Show', Page.NOTHING);
      view.setPage('c_skill', 1);
      return;
    }
    const { beast } = this;
    showBeast(view.getChild('lod_icon'), beast, beast.tem_sc_xy2, beast.tem_dev_xy2);
    view.getChild('text_Name').text = beast.name;
    view.getChild('com_des').title = beast.desc;
    ComFunConfig.getzZICON(view.getChild('lod_quality'), beast.quality);
    this.drawCost();
    const isOpen = FunctionManage.inst.IsOpen(FunctionManageIdx.TEMPLE_GODBEAST);
    const inactivePage = activationItem(beast) || isOpen ? Page.ACTIVATE : Page.NOTHING;
    view.setPage(
      'c_Show',
      isActive(beast) ? (beast.id === CharData.mount.Sel ? Page.RIDDEN : Page.RIDE) : inactivePage,
    );
    const star = starOf(beast.id);
    const skill = extraSkill(beast.id, isActive(beast) ? star : 0);
    view.setPage('c_skill', skill ? 0 : 1);
    if (!skill) return;
    drawSkill(view.getChild('btn_main_skill').getChild('comSlot'), skill.skId, star);
    view.getChild('text_skill_Name').text = skillName(skill.skId);
    view.getChild('com_skill_des').title = HeroData.getSkillCommonDesc(skill.skId, star + 1, 0);
  }

  private drawCost(): void {
    const { beast } = this;
    const cost = this.view.getChild('com_cost');
    cost.visible = activationItem(beast) > 0;
    if (!cost.visible) return;
    ComSlot.setComSlot(cost.getChild('icon'), beast.assembleItem, false).setOnClick(false);
    cost.title = ComFunConfig.frameAbridgeColorCurrAndNeed(
      BagData.inst.getItemNum(activationItem(beast)),
      itemsNeeded(beast),
    );
  }

  /**
   * Sorts the list again only if beasts that can be activated now are not at its top. The selected beast stays
   * selected.
   */
  protected override belongingsChanged(): void {
    const id = this.beasts.at(this.index)?.id;
    const list = this.view.getChild('lst_item');
    const showsAll = list.numItems === this.beasts.length;
    const now = listedBeasts();
    if (now.length !== this.beasts.length || now.filter(canActivate).some((beast, i) => beast.id !== this.beasts[i].id))
      this.beasts = now;
    if (showsAll) list.numItems = this.beasts.length;
    else list.refreshVirtualList();
    const selectedIndex = this.beasts.findIndex((beast) => beast.id === id);
    this.show(selectedIndex < list.numItems ? Math.max(selectedIndex, 0) : 0);
  }

  private draw(index: number, row: UiOf<'Temple/beast_slot'>): void {
    const beast = this.beasts[index];
    row.getChild('lod_bg').url = `ui://Common/slot_${beast.quality}`;
    row.getChild('loader_content').url = ResConfig.getHourseHeadUrl(beast.id);
    const name = row.getChild('text_horseName');
    name.text = beast.name;
    name.color = ResConfig.getTxtQulityColor(beast.quality + 1);
    ComFunConfig.getzZICON(row.getChild('lod_quality'), beast.quality);
    const owned = BagData.inst.getItemNum(activationItem(beast));
    const colour =
      owned < itemsNeeded(beast) ? GameDataConfig.RGB_C_JINGSHIHONGColor : GameDataConfig.RGB_C_ZiSeManZuLvColor;
    row.getChild('text_num').text = isActive(beast) ? '' : `[color=${colour}]${owned}[/color]`;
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
