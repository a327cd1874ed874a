import { ComFunConfig } from '../../core/ComFunConfig';
import { countryName } from '../../core/countries';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { report } from '../../engine/report';
import type { Controller } from '../../engine/ui/Controller';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import type { UiProgressBar } from '../../engine/ui/UiProgressBar';
import { ComponentBasis } from '../framework/ComponentBasis';

const HERO = 1;
const ARMY_IN_HERO = 2;
const BUST = 0;
const INN = 11;
const LED_TROOP_TEXT = 105440;
const NO_TROOP_TEXT = 105441;
const STATE_CONTROLLERS = ['status', 'cArmy', 'c_activity', 'c_county', 'c_union'];
const PICTURE_LOADERS = ['lod_bg', 'lod_bottom', 'lod_frame', 'lod_icon', 'lod_job', 'lod_quality', 'lod_ani'];
const TEXT_FIELDS = ['text_area', 'text_lv', 'text_name', 'text_army'];

/** Data of a hero or troop type. For heroes of other players, some fields are unknown. */
interface ShownUnit {
  id: number;
  lv?: number;
  rank?: number;
  star?: number;
  potential?: number;
  itArmy?: number;
}

/** Selects the hero or troop type, and how the portrait is shown. */
export interface ComHeroParam {
  /** What the portrait shows: 1 a hero, 2 the troop type beside a hero, 3 a troop type alone. */
  type?: number;
  /** The component to fill. Without it, a new one is created from the UI package Common. */
  com?: UiComponent;
  comName?: string;
  heroUID?: number | string;
  heroID?: number | string;
  heroData?: ShownUnit;
  /** Size of the picture: 0 bust, 1 half body, 11 half body in the tavern. */
  resType?: number;
  isShowArmy?: number;
  isShowAddLevel?: boolean;
  isUseDefaultPotential?: boolean;
}

interface UnitRow {
  id: number;
  name?: unknown;
  potential?: unknown;
  quality?: unknown;
  job?: unknown;
  country?: unknown;
  star?: unknown;
  initStar?: unknown;
}

/** The portrait of a hero or a troop type. */
export class ComHero extends ComponentBasis {
  m_objParam: ComHeroParam = {};
  m_Type = HERO;
  m_dataHero: ShownUnit | null = null;
  m_temHero: UnitRow | null = null;
  private m_cStatus: Controller | null = null;
  private m_barArmyHp: UiProgressBar | null = null;

  /** Cells of lists are filled repeatedly: each keeps its `ComHero`. */
  private static readonly heads = new WeakMap<UiComponent, ComHero>();

  static create(param: ComHeroParam): ComHero {
    const head = (param.com && ComHero.heads.get(param.com)) ?? new ComHero();
    if (param.com) ComHero.heads.set(param.com, head);
    head.initUI({ type: HERO, resType: BUST, isShowArmy: 1, ...param });
    return head;
  }

  static clearSlot(component: UiComponent): void {
    for (const name of STATE_CONTROLLERS) component.setPage(name, 0);
    component.findChild('com_star')?.setPage('c_star', 0);
    for (const name of PICTURE_LOADERS) {
      const loader = component.findChild(name);
      if (loader) loader.icon = '';
    }
    for (const name of TEXT_FIELDS) {
      const field = component.findChild(name);
      if (field) field.text = '';
    }
  }

  get isArmy(): boolean {
    return this.m_Type !== HERO;
  }

  getHeroData(): void {
    const { heroUID, heroID, heroData, isUseDefaultPotential } = this.m_objParam;
    const { CampData, HeroData } = ManageBasis.classes;
    this.m_dataHero = null;
    if (heroUID !== undefined)
      this.m_dataHero = (this.isArmy ? CampData.inst.getCampByUid(heroUID) : HeroData.getHeroByUid(heroUID)) ?? null;
    else if (heroID === undefined && heroData) this.m_dataHero = heroData;
    else if (heroID === undefined) report('ComHero 数据错误');
    const id = this.m_dataHero?.id ?? heroID ?? 0;
    if (this.isArmy) this.m_temHero = TemplateReader.getTemplateById(TemplateReader.ARMY, id) ?? null;
    else {
      const potential = isUseDefaultPotential ? 0 : (this.m_dataHero?.potential ?? 0);
      this.m_temHero = TemplateReader.getHeroTemplateById(id, potential) ?? null;
    }
  }

  initUI(param: ComHeroParam): void {
    this.m_objParam = param;
    this.m_Type = param.type ?? HERO;
    this.getHeroData();
    this.m_comBase = param.com ?? (UiPackage.create('Common', param.comName ?? 'hero_card') as UiComponent);
    if (!param.com && this.view) this.addChild(this.view);
    const { view } = this;
    const row = this.m_temHero;
    if (!view) return;
    if (!row) return ComHero.clearSlot(view);
    this.m_cStatus = view.findController('status');
    this.m_barArmyHp = view.findChild('com_hp') as UiProgressBar | null;
    view.setPage('c_county', Number(row.country) || 0);
    view.setPage('c_type', this.m_Type === ARMY_IN_HERO);
    this.fillPictures(view, row);
    this.fillTexts(view, row);
  }

  private get grade(): number {
    return Number(this.isArmy ? this.m_temHero?.quality : this.m_temHero?.potential) || 0;
  }

  private fillPictures(view: UiComponent, row: UnitRow): void {
    const show = (name: string, url: string, inside?: string) => {
      const holder = inside ? (view.findChild(inside) as UiComponent | null) : view;
      const loader = holder?.findChild(name);
      if (loader) loader.icon = url;
      return !!loader;
    };
    show('lod_bg', this.getHeroIconBgURL());
    show('lod_bottom', this.getHeroIconBgBottomURL());
    show('lod_frame', this.getHeroIconFrameURL());
    const portrait = this.isArmy ? this.getArmyIconURL() : this.getHeroIconURL();
    if (this.m_Type === ARMY_IN_HERO) show('lod_icon', portrait, 'com_army');
    else if (!show('lod_icon', portrait)) show('lod_icon', portrait, 'com_icon');
    show('lod_job', this.getHeroJobURL());
    (view.findChild('btn_profession' as string) as UiComponent | null)?.setPage('cState', Number(row.job) || 0);
    ComFunConfig.getzZICON(view.findChild('lod_quality'), this.grade);
    show('lod_ani', this.grade >= GameDataConfig.HERO_QUALITY_SSS ? 'ui://Head/ani_herohead' : '');
  }

  private fillTexts(view: UiComponent, row: UnitRow): void {
    const unit = this.m_dataHero;
    const { isShowAddLevel, isShowArmy } = this.m_objParam;
    const area = view.findChild('text_area');
    if (area) area.text = TemplateReader.getLanguageById(countryName(row.country as number));
    const level = view.findChild('text_lv');
    if (level) {
      level.visible = !!unit;
      level.text = String(unit?.lv ?? '');
    }
    const name = view.findChild('text_name');
    if (name) name.text = isShowAddLevel ? ComFunConfig.withRank(row.name, unit?.rank) : String(row.name ?? '');
    view.findChild('com_star')?.setPage('c_star', Number(unit?.star ?? row.star ?? row.initStar) || 0);
    const showTroop = isShowArmy === 1 && !this.isArmy && !!FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_CAMP);
    view.setPage('cArmy', showTroop);
    const text = showTroop ? view.findChild('text_army') : null;
    const troop = unit?.itArmy ? TemplateReader.getTemplateById(TemplateReader.ARMY, unit.itArmy) : undefined;
    if (text) {
      text.text = troop
        ? TemplateReader.getLanguageById(LED_TROOP_TEXT, [troop.name, ResConfig.getTxtQulityColor(troop.quality + 1)])
        : TemplateReader.getLanguageById(NO_TROOP_TEXT);
    }
  }

  /** Shows the hit points as a share from 0 to 1. `undefined` hides the bar. */
  setArmyHP(share?: number): void {
    if (share === undefined) {
      this.m_cStatus?.setSelectedIndex(0);
      return;
    }
    if (this.m_barArmyHp) {
      this.m_barArmyHp.max = 100;
      this.m_barArmyHp.value = 100 * share;
    }
    if (this.m_cStatus) this.m_cStatus.selectedIndex = share === 0 ? 2 : 1;
  }

  // URLs of the pictures

  getHeroIconBgURL(): string {
    const grade = this.grade + 1;
    switch (this.m_objParam.resType ?? BUST) {
      case BUST:
        return ResConfig.getHeroBustBgUrl(grade);
      case INN:
        return ResConfig.getInnHeroHalfBgUrl(grade);
      default:
        return ResConfig.getHeroHalfBgUrl(grade);
    }
  }

  getArmyIconBgURL(): string {
    return this.getHeroIconBgURL();
  }

  getHeroIconBgBottomURL(): string {
    return ResConfig.getHeroBustBgBottomUrl(this.grade + 1);
  }

  getHeroIconFrameURL(): string {
    return ResConfig.getInnHeroIconFrameUrl(this.grade + 1);
  }

  getArmyIconFrameURL(): string {
    return this.getHeroIconFrameURL();
  }

  getHeroIconURL(): string {
    const id = this.m_temHero?.id ?? 0;
    return (this.m_objParam.resType ?? BUST) === BUST ? ResConfig.getHeroBustUrl(id) : ResConfig.getHeroHalfUrl(id);
  }

  getArmyIconURL(): string {
    return ResConfig.getArmyBustUrl(this.m_temHero?.id ?? 0);
  }

  getHeroJobURL(): string {
    return ResConfig.getHeroJob(
      TemplateReader.getTemplateById(TemplateReader.HERO_JOB, Number(this.m_temHero?.job))?.realJob ?? 1,
    );
  }
}
