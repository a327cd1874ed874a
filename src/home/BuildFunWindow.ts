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
import type { BuildCell } from './city/BuildCell';
import { ManorLogic } from './ManorLogic';
import { REMOVABLE_TYPE, RingButton } from './rules';
import { MessageBoxKind } from '../core/MessageBoxKind';
import { BuildingId } from './BuildingId';

const SPEED_UP_TEXT = 702150;
const HEROES_LIVE_HERE_TEXT = 702098;
/** Fields that a tutorial sets on the special button, to choose what its panel shows first. */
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

/** Name of the page with a building's buttons: the sum of their numbers. For the buttons "1,2,8" it is "11". */
const pageOfButtons = (buttons: string) =>
  String(
    buttons
      .split(',')
      .map(Number)
      .reduce((sum, button) => sum + button, 0),
  );

/**
 * Ring of buttons around the selected building: information, upgrade, demolition, and for some buildings a special
 * button (`SPECIAL_BUTTONS`). `show` opens the ring, and `press` does what the tapped button says.
 */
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

  /** Opens the ring around a building that the player has tapped, or that a link leads to. */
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

  /** Shows the buttons that the building has. While it is under construction, its upgrade button speeds that up. */
  private update(): void {
    const land = this.m_objData;
    if (!land) return;
    const special = SPECIAL_BUTTONS[land.id];
    if (special) this.drawButton(RingButton.SPECIAL, special.title, special.icon);
    const pages = this.m_comLayer.getController('cType');
    const pageName = pageOfButtons(land.temBuild?.subfun ?? '');
    // Page "0" is for buildings whose buttons have no page of their own.
    pages.selectedPage = pages.hasPage(pageName) ? pageName : '0';
    const isUnderConstruction = land.upgradeEndTime > 0;
    if (isUnderConstruction) this.drawButton(RingButton.UPGRADE, SPEED_UP_TEXT, 'hourglass');
    else this.drawButton(RingButton.UPGRADE, Text.UPGRADE, 'upgrade');
    this.m_comLayer.getChild(RingButton.DEMOLISH).enabled = !isUnderConstruction;
  }

  private drawButton(name: typeof RingButton.SPECIAL | typeof RingButton.UPGRADE, title: TextId, icon: string): void {
    Object.assign(this.m_comLayer.getChild(name), {
      title: TemplateReader.getLanguageById(title),
      icon: ResConfig.getMainInterfaceRes(icon),
    });
  }

  /** Lets a button flicker, to show the player what to press. Without `name`, none flickers. */
  setBuildFlash(name = ''): void {
    if (name === this.m_strFlash) return;
    this.closeComFlicker();
    this.m_strFlash = name;
    const button = name ? this.m_comLayer.findChild(name) : null;
    if (button) this.setComFlicker(button);
  }

  /** Closes the ring and does what the pressed button says. While the player is asked, the ring stays open. */
  private press(name: string): void {
    const land = this.m_objData;
    if (!land) return;
    const canBeDemolished = Number(land.temBuild?.type) === REMOVABLE_TYPE;
    if (name === RingButton.DEMOLISH && canBeDemolished) {
      this.askToDemolish(land);
      return;
    }
    this.onHide();
    if (name === RingButton.INFO) openPanel(P.BUILD_INFO_DLG, { buildData: land });
    else if (name === RingButton.UPGRADE) openUpgrade(land);
    else if (name === RingButton.SPECIAL) {
      // A tutorial can choose what the panel shows first.
      const chosenByTutorial = takeFromGuide(this.m_comLayer.getChild(RingButton.SPECIAL), CHOICES);
      SPECIAL_BUTTONS[land.id]?.open(chosenByTutorial);
    }
  }

  /** Demolishes a building after the player has confirmed it. Heroes who live there must move out first. */
  private askToDemolish(land: BuildCell): void {
    const hasResidents = land.heroes.some(Boolean);
    if (hasResidents) {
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
  }
}

/** Opens the window to upgrade a building, or the one to speed up its running construction. */
function openUpgrade({ id, landID, upgradeEndTime }: BuildCell): void {
  guideDone();
  if (upgradeEndTime > 0) openPanel(P.BUILD_UPLEVEL_CD_WND, { landID });
  else openPanel(P.BUILD_UPLEVEL_DLG, { id, landID });
}
