import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { guideDone, takeFromGuide, thenGuideDone } from '../core/guide';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { Callback } from '../engine/Callback';
import type { PointerInfo } from '../engine/Input';
import { UiPackage } from '../engine/ui/UiPackage';
import { LegionData } from '../legion/LegionData';
import { ComponentBasis } from '../ui/framework/ComponentBasis';
import type { BuildCell } from './BuildCell';
import { ManorLogic } from './ManorLogic';
import { REMOVABLE_TYPE } from './rules';
import { MessageBoxKind } from '../core/MessageBoxKind';
import { BuildingId } from './BuildingId';

const SPEED_UP_TEXT = 702150;
const HEROES_LIVE_HERE_TEXT = 702098;
const CHOICES = ['selectID', 'selectCampSup', 'selectTopPt'];

/** Buildings with a special button, by building id: title and icon of the button, and the panel that it opens. */
const SPECIAL_BUTTONS: Record<number, { title: TextId; icon: string; open: (chosen: object) => void }> = {
  [BuildingId.GREAT_HALL]: { title: 702134, icon: 'castle', open: () => openPanel(P.CHANGE_SKIN_DLG) },
  [BuildingId.ACADEMY]: { title: 702135, icon: 'bookshelf', open: () => openPanel(P.TECH_DLG, {}, thenGuideDone()) },
  [BuildingId.BARRACKS]: {
    title: 702136,
    icon: 'barracks',
    open: (chosen) => openPanel(P.HERO_CAMP_UI, { type: 1, ...chosen }, thenGuideDone()),
  },
  [BuildingId.LEGION_HALL]: {
    title: 702148,
    icon: 'flying-flag',
    open: () => openPanel(LegionData.isHaveLegion() ? P.LEGION_INFO_DLG : P.LEGION_JOIN),
  },
  [BuildingId.TAX_OFFICE]: { title: 702147, icon: 'coins-pile', open: () => openPanel(P.TAXES_DLG) },
};

/** Ring of buttons around the selected building. */
export class BuildFunWindow extends ComponentBasis {
  readonly m_comLayer = UiPackage.createComponent('Home/BuildFunctionLayer')!;
  private m_objData: BuildCell | null = null;
  private m_strFlash = '';

  constructor() {
    super();
    this.m_comLayer.name = 'baseCom';
    this.addChild(this.m_comLayer);
    for (const name of ['btn_fun1', 'btn_fun2', 'btn_fun3', 'btn_fun4', 'btn_fun10', 'btn_fun11'] as const) {
      this.m_comLayer.getChild(name).onClick(this, (event: PointerInfo) => {
        event.stop();
        this.press(name);
      });
    }
  }

  get land(): BuildCell | null {
    return this.m_objData;
  }

  show(land: BuildCell): void {
    this.m_objData = land;
    this.visible = true;
    this.update();
    GameEventManager.on(E.BUILD_UPLEVEL, this, this.update);
    guideDone();
    GameEventManager.event(E.BUILD_OPEN_MENU, land.landID);
  }

  override onHide(): void {
    const land = this.m_objData;
    this.m_objData = null;
    this.visible = false;
    this.stopListening();
    this.setBuildFlash();
    if (land) GameEventManager.event(E.BUILD_CLOSE_MENU, land.landID);
  }

  private update(): void {
    const land = this.m_objData;
    if (!land) return;
    const view = this.m_comLayer;
    const special = SPECIAL_BUTTONS[land.id];
    if (special)
      Object.assign(view.getChild('btn_fun10'), {
        title: TemplateReader.getLanguageById(special.title),
        icon: ResConfig.getMainInterfaceRes(special.icon),
      });
    const page = String((land.temBuild?.subfun ?? '').split(',').reduce((sum, code) => sum + Number(code), 0));
    const pages = view.getController('cType');
    pages.selectedPage = pages.hasPage(page) ? page : '0';
    const busy = land.upgradeEndTime > 0;
    Object.assign(view.getChild('btn_fun2'), {
      title: TemplateReader.getLanguageById(busy ? SPEED_UP_TEXT : Text.UPGRADE),
      icon: ResConfig.getMainInterfaceRes(busy ? 'hourglass' : 'upgrade'),
    });
    view.getChild('btn_fun4').enabled = !busy;
  }

  setBuildFlash(name = ''): void {
    if (name === this.m_strFlash) return;
    this.closeComFlicker();
    this.m_strFlash = name;
    const button = name ? this.m_comLayer.findChild(name) : null;
    if (button) this.setComFlicker(button);
  }

  private press(name: string): void {
    const land = this.m_objData;
    if (!land) return;
    if (name === 'btn_fun4' && Number(land.temBuild?.type) === REMOVABLE_TYPE) {
      if (land.heroes.some(Boolean)) {
        prompt(HEROES_LIVE_HERE_TEXT);
        return;
      }
      openPanel(P.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        content: TemplateReader.getLanguageById(Text.ASK_DEMOLISH),
        okHandler: Callback.of(this, () => {
          ManorLogic.sendManorRemoveBuildReq(land);
          this.onHide();
        }),
      });
      return;
    }
    this.onHide();
    if (name === 'btn_fun1') {
      openPanel(P.BUILD_INFO_DLG, { buildData: land });
    } else if (name === 'btn_fun2') {
      guideDone();
      if (land.upgradeEndTime > 0) openPanel(P.BUILD_UPLEVEL_CD_WND, { landID: land.landID });
      else openPanel(P.BUILD_UPLEVEL_DLG, { id: land.id, landID: land.landID });
    } else if (name === 'btn_fun10') {
      SPECIAL_BUTTONS[land.id]?.open(takeFromGuide(this.m_comLayer.getChild('btn_fun10'), CHOICES));
    }
  }
}
