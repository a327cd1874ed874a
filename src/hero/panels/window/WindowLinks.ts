import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { CharData } from '../../../player/CharData';
import { PlayerLogic } from '../../../player/PlayerLogic';
import { WarGodRequest } from '../../../player/WarGodRequest';
import { Proto } from '../../../proto/Proto';
import { HeroData } from '../../heroes/HeroData';
import { PictureBookLogic } from '../../pictures/PictureBookLogic';
import type { ShownUnit, Unit } from './unitList';

const { API } = Proto;

/**
 * The buttons of the hero and troop window that lead to other windows: the picture book, visits to heroes, line-ups,
 * the making of phantom cards, and the war god, whom the heroes unlock with their power.
 */
export class WindowLinks {
  constructor(
    private readonly view: UiOf<'Hero3/HeroUI'>,
    private readonly window: ShownUnit & { readonly onShowHeroData: Unit | undefined },
  ) {
    view.getChild('btn_picture').onClick(this, this.getPicTure);
    view.getChild('btn_herovisit').onClick(this, this.openHeroVisitPage);
    view.getChild('btn_herolineup').onClick(this, this.getHeroLineUp);
    view.getChild('btn_WS').onClick(this, this.getWuSheng);
    view.getChild('btn_manufacture').onClick(this, this.onClickMake);
  }

  listen(): void {
    GameEventManager.on(GameEventType.HERO_WUSHENG_UPDATE, this, this.wushegnCombine);
    GameEventManager.onMsg(API.ProtoPlayer_PlayerWushengUpgradeReq, this, this.wushegnCombine);
    GameEventManager.onMsg(API.ProtoHero_HeroUpgradePictureReq, this, this.refreshPic);
    GameEventManager.onMsg(API.ProtoInstance_InstanceGetInstInfoReq, this, this.refreshVist);
  }

  stopListening(): void {
    GameEventManager.offAllCaller(this);
  }

  private getPicTure(): void {
    openPanel(PanelManageIdx.PICTRUEBOOK);
  }

  private openHeroVisitPage(): void {
    openPanel(PanelManageIdx.HERO_FRAGMENT_DROP_TOTAL);
  }

  private getHeroLineUp(): void {
    openPanel(PanelManageIdx.COMMON_LINEUP, { tab: Number(this.window.onShowHeroData?.id) || 0 });
  }

  private onClickMake(): void {
    const isForTroops = this.window.mode === 'troop' ? 1 : 0;
    openPanel(PanelManageIdx.HERO_PHANTOM_MAKE, { type: isForTroops });
  }

  // Red dots

  refreshPic(): void {
    this.view.getChild('btn_picture').showRedPoint(PictureBookLogic.getOutBool());
  }

  refreshVist(): void {
    this.view.getChild('btn_herovisit').showRedPoint(HeroData.isHadVist());
  }

  // The war god

  /** Requests the state of the war god. The reply updates his button. */
  requestWarGodState(): void {
    PlayerLogic.sendWuShengUpgrade(WarGodRequest.GET_STATE);
  }

  /** Shows the button of the war god if the player has unlocked him. He exists only in some editions. */
  private wushegnCombine(): void {
    const button = this.view.getChild('btn_WS');
    const isUnlocked = !CharData.isKXEdition() && CharData.totalwushengPower >= CharData.m_openPower;
    button.visible = isUnlocked && CharData.isTV();
    button.getChild('text_lv').text = TemplateReader.getLanguageById(Text.LEVEL_WORD) + String(CharData.wushengLv);
    this.view.getChild('gp_1').visible = isUnlocked && HeroData.islevelWuSheng();
  }

  /** The reply to this request opens the war god's window. */
  private getWuSheng(): void {
    PlayerLogic.sendWuShengUpgrade(WarGodRequest.OPEN_WINDOW);
  }
}
