import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { BagData } from '../../items/BagData';
import { PlayerLogic } from '../../player/PlayerLogic';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { BuildData } from '../BuildData';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const WEAR_TEXT = 702104;
const ASK_TEXT = 702105;
const TITLE_TEXT = 702107;

/** Dialog with the city skins, to activate or to wear one. */
export class ChangeSkin extends QF_Dialog<'ChangeSkin/changeSkin'> {
  private readonly skins = BuildData.getSkinIndexFromItem();
  /** Index of the skin that the player is looking at. */
  private chosen = 0;

  constructor() {
    super('ChangeSkin/changeSkin');
    this.no_bars = true;
    const { view } = this;
    view.getChild('btn_close').onClick(this, this.closeInterfaceAndRestore);
    view.getChild('btn_skin').onClick(this, this.onPress);
    view.getChild('lst_skin').setRenderer(this, this.drawSkin);
    view.getChild('lst_skin').on('clickitem', this, () => this.show(view.getChild('lst_skin').selectedIndex));
    view
      .getChild('lst_bg')
      .setRenderer(this, (index, row: UiOf<'ChangeSkin/changeSkin.lst_bg_item'>) =>
        Object.assign(row.getChild('lod_bg'), { url: ResConfig.getBuildPic(this.skins[index].id) }),
      );
  }

  /** Opens with the skin that the city has now. */
  override onDisplay(): boolean {
    super.onDisplay();
    const { view } = this;
    GameEventManager.on(E.HOME_BUILD_SKIN_ACTIVE, this, this.update);
    view.getChild('lst_bg').numItems = this.skins.length;
    this.chosen = wornSkin();
    this.update();
    view.getChild('lst_skin').selectedIndex = this.chosen;
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  private update(): void {
    this.view.getChild('lst_skin').numItems = this.skins.length;
    this.show(this.chosen);
  }

  /** Shows a skin, with a red dot if the player has the item to activate it. */
  private drawSkin(index: number, row: UiOf<'ChangeSkin/changeSkin.lst_skin_item'>): void {
    const { id, name } = this.skins[index];
    const isActive = BuildData.isActiveSkin(index);
    row.name = `skin_${id}`;
    row.getChild('title').text = name;
    row.icon = ResConfig.getBuildSkin(id);
    row.getChild('icon').grayed = !isActive;
    row.getChild('lod_red_dot').visible = !isActive && BagData.inst.getItemNum(id) > 0;
  }

  /** Shows a picture of the skin, with a button to activate it or, if that is done, to wear it. */
  private show(index: number): void {
    this.chosen = index;
    const isActive = BuildData.isActiveSkin(index);
    const isWorn = index === wornSkin();
    const hasItem = BagData.inst.getItemNum(this.skins[index].id) > 0;
    const isAnimated = true;
    this.view.getChild('lst_bg').scrollToView(index, isAnimated);
    Object.assign(this.view.getChild('btn_skin'), {
      title: TemplateReader.getLanguageById(isActive ? WEAR_TEXT : Text.ACTIVATE),
      enabled: !isWorn && (isActive || hasItem),
    });
  }

  /** Activates the skin for good, which uses its item, or wears it after a question. */
  private onPress(): void {
    const { id, name } = this.skins[this.chosen];
    const isActive = BuildData.isActiveSkin(this.chosen);
    if (!isActive) {
      PlayerLogic.sendActBuildSkin(id);
      return;
    }
    openPanel(P.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      title: TemplateReader.getLanguageById(TITLE_TEXT),
      content: TemplateReader.getLanguageById2(ASK_TEXT, name),
      okHandler: Callback.of(null, () => PlayerLogic.sendSetBuildSkin(id)),
    });
  }
}

/** Index of the skin that the city has now. */
const wornSkin = (): number => BuildData.instance.m_nSkinID - 1;
