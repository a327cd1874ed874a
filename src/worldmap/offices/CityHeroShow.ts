import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { SceneType } from '../../core/SceneType';
import { TemplateReader } from '../../core/TemplateReader';
import { TimeUtil } from '../../core/TimeUtil';
import type { PointerInfo } from '../../engine/Input';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { HeroFigures } from '../../pvp/HeroFigures';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import type { CityHeroShowData } from './CityHeroShowData';

/** Seconds after opening in which a tap does not close the window. */
const SECONDS_BEFORE_CLOSING = 2.5;
const SCENES_WITH_TAVERN_BUTTON: readonly number[] = [SceneType.HOME, SceneType.WMAP];

/** Window that introduces a hero of the world map, with a button to the tavern where he can be recruited. */
export class CityHeroShow extends QF_Window<'WolrdMap/WMapHeroInfo'> {
  private heroId = 0;
  private since = 0;
  private skills: number[] = [];
  private readonly figures = new HeroFigures(1.6);

  constructor() {
    super('WolrdMap/WMapHeroInfo');
    const { view } = this;
    view.getChild('bg').url = ResConfig.getActivityOpenBg('cityhero');
    view.getChild('lst_Skill').setRenderer(this, this.drawSkill);
    view.getChild('btn_recover').onClick(this, (info?: PointerInfo) => {
      info?.stop();
      openPanel(PanelManageIdx.PUB_DLG);
    });
    view.onClick(this, this.onTap);
  }

  /** Without a hero in the record, the window shows the last one again. */
  override onDisplay(record: CityHeroShowData): boolean {
    const hero = TemplateReader.getTemplateById(TemplateReader.HERO, Number(record.heroID) || this.heroId);
    if (!hero) return false;
    super.onDisplay(record);
    const { view } = this;
    this.heroId = hero.id;
    this.since = TimeUtil.curStimeStamp;
    for (const name of ['log_quality', 'log_quality1'] as const)
      ComFunConfig.getzZICON(view.getChild(name), hero.potential);
    view.getChild('lod_halo').url = ResConfig.getHeroHaloUrl(hero.potential);
    view.getChild('text_name').text = hero.name;
    view.getChild('txt_info').text = hero.Desc;
    this.skills = HeroData.getHeroFightingSkill(hero.id);
    view.getChild('lst_Skill').numItems = this.skills.length;
    // The event is also fired for other heroes. `figures` shows only the hero of this window.
    GameEventManager.on(GameEventType.SKELETON_TEMPLET_COMPLETE, this, () => this.figures.showLoaded());
    this.figures.show(view.getChild('com_hero').getChild('load_hero'), hero.id);
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.figures.clear();
  }

  /** Draws a skill of the hero. A tap explains it. */
  private drawSkill(index: number, item: UiOf<'WolrdMap/WMapHeroInfo.lst_Skill_item'>): void {
    const slot = item.getChild('comSlot');
    const skill = this.skills[index];
    ComSlot.createEx(slot, { type: GameDataConfig.COST_TYPE_SKILL, itemID: skill });
    const hidesLevel = true;
    slot.setPage('c_lv', hidesLevel);
    item.offAll(this);
    item.onClick(this, (info?: PointerInfo) => {
      // Otherwise the tap would also close this window.
      info?.stop();
      const level = 1;
      const mode = 0;
      const str = [ComSlot.SKILL, skill, level, mode, index, this.heroId].join(':');
      openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, { str });
    });
  }

  private get mayClose(): boolean {
    return TimeUtil.curStimeStamp - this.since > SECONDS_BEFORE_CLOSING;
  }

  private onTap(): void {
    if (this.mayClose) this.closeInterface();
  }

  /** Called for a tap beside the window. */
  override closeInterfaceAndRestore(): void {
    if (this.mayClose) super.closeInterfaceAndRestore();
  }

  /** The window flies into the button of the tavern, if the scene has one. */
  override closeInterface(): void {
    const { PanelManage, SceneManage } = ManageBasis;
    const mainInterface = PanelManage.getPanelById(PanelManageIdx.MAIN_INTERFACE, false);
    const hasButton = SCENES_WITH_TAVERN_BUTTON.includes(SceneManage.CurrSceneID);
    const tavern = hasButton ? mainInterface?.getBtn('Pub', 'gro_menu_down') : null;
    if (tavern) this.playHideAnim2(0, tavern);
    else super.closeInterface();
  }
}
