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
import type { ComHeroParam, ShownUnit } from './ComHeroParam';
import type { UiObject } from '../../engine/ui/UiObject';

/** What a portrait shows; values of `type`. */
enum Subject {
  HERO = 1,
  /** The troop type that a hero leads. */
  TROOP_OF_HERO,
  TROOP,
}
/** Pages of "status". */
enum HpPage {
  HIDDEN,
  SHOWN,
  /** The portrait is grey. */
  FALLEN,
}
/** Values of `resType`: a bust, or the tavern's half body with its own background. Any other value is a half body. */
const BUST = 0;
const INN = 11;
const LED_TROOP_TEXT = 105440;
const NO_TROOP_TEXT = 105441;
/** Potential for which `getHeroTemplateById` returns the hero's row with its usual values. */
const USUAL_POTENTIAL = 0;

/** A row of the hero table or the troop table. The quality is called `potential` for heroes, `quality` for troops. */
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

/**
 * The portrait of a hero, of a troop type, or of the troops that a hero leads (`Subject`). It shows a certain unit of a
 * player, or a type in general, which has no level.
 *
 * `create` fills a component, for example the cell of a list, or makes a new one. Components differ: each part is drawn
 * only if the component has a child for it.
 */
export class ComHero extends ComponentBasis {
  m_objParam: ComHeroParam = {};
  m_Type: Subject = Subject.HERO;
  // Both are set by `getHeroData`.
  /** The hero or troop of a player, with its level and stars. Null if the portrait shows a type in general. */
  m_dataHero: ShownUnit | null = null;
  /** The table row of the hero or troop type, with its name. Null if there is none: then the component is emptied. */
  m_temHero: UnitRow | null = null;
  private m_cStatus: Controller | null = null;
  private m_barArmyHp: UiProgressBar | null = null;

  static readonly clearSlot = clearSlot;

  /** Cells of lists are filled repeatedly: each keeps its `ComHero`. */
  private static readonly portraits = new WeakMap<UiComponent, ComHero>();

  static create(param: ComHeroParam): ComHero {
    const portrait = (param.com && ComHero.portraits.get(param.com)) ?? new ComHero();
    if (param.com) ComHero.portraits.set(param.com, portrait);
    portrait.initUI({ type: Subject.HERO, resType: BUST, isShowArmy: 1, ...param });
    return portrait;
  }

  /** Fills the component `com`, or a new one, with the hero or troop type that `param` selects. */
  initUI(param: ComHeroParam): void {
    this.m_objParam = param;
    this.m_Type = param.type ?? Subject.HERO;
    this.getHeroData();
    const { m_temHero: unitRow } = this;
    const view = param.com ?? (UiPackage.create('Common', param.comName ?? 'hero_card') as UiComponent);
    if (view && !param.com) this.addChild(view);
    this.m_comBase = view;
    if (!view) return;
    if (!unitRow) return ComHero.clearSlot(view);
    this.m_cStatus = view.findController('status');
    this.m_barArmyHp = view.findChild('com_hp') as UiProgressBar | null;
    view.setPage('c_county', Number(unitRow.country) || 0);
    view.setPage('c_type', this.m_Type === Subject.TROOP_OF_HERO);
    this.showPictures(view, unitRow);
    this.showTexts(view, unitRow);
    this.showTroop(view);
  }

  /** Whether the portrait shows a troop type, and `m_dataHero` and `m_temHero` belong to a troop. */
  get isArmy(): boolean {
    return this.m_Type !== Subject.HERO;
  }

  /** Sets `m_dataHero` and `m_temHero`, according to the parameters. */
  getHeroData(): void {
    const { heroID, isUseDefaultPotential } = this.m_objParam;
    const unit = this.findUnit();
    const id = unit?.id ?? heroID ?? 0;
    this.m_dataHero = unit;
    if (this.isArmy) {
      this.m_temHero = TemplateReader.getTemplateById(TemplateReader.ARMY, id) ?? null;
      return;
    }
    // A player can raise the quality (`potential`) of his hero.
    const raisedQuality = isUseDefaultPotential ? undefined : unit?.potential;
    this.m_temHero = TemplateReader.getHeroTemplateById(id, raisedQuality ?? USUAL_POTENTIAL) ?? null;
  }

  /**
   * The parameters contain one of three: `heroUID`, one of the player's own heroes or troops; `heroID`, a type in general,
   * for which this returns null; or `heroData`, a hero or troop of another player.
   */
  private findUnit(): ShownUnit | null {
    const { heroUID, heroID, heroData } = this.m_objParam;
    const { CampData, HeroData } = ManageBasis.classes;
    if (heroUID !== undefined)
      return (this.isArmy ? CampData.inst.getCampByUid(heroUID) : HeroData.getHeroByUid(heroUID)) ?? null;
    if (heroID !== undefined) return null;
    if (!heroData) report('ComHero 数据错误');
    return heroData ?? null;
  }

  /** Quality of the hero or troop type. Decides the colors of background and frame. */
  private get grade(): number {
    return Number(this.isArmy ? this.m_temHero?.quality : this.m_temHero?.potential) || 0;
  }

  /** Shows the portrait, its frame, and the signs of job and quality. A component may lack some of them. */
  private showPictures(view: UiComponent, unitRow: UnitRow): void {
    setPicture(view, 'lod_bg', this.getHeroIconBgURL());
    setPicture(view, 'lod_bottom', this.getHeroIconBgBottomURL());
    setPicture(view, 'lod_frame', this.getHeroIconFrameURL());
    this.showPortrait(view);
    setPicture(view, 'lod_job', this.getHeroJobURL());
    (view.findChild('btn_profession' as string) as UiComponent | null)?.setPage('cState', Number(unitRow.job) || 0);
    ComFunConfig.getzZICON(view.findChild('lod_quality'), this.grade);
    const hasGlow = this.grade >= GameDataConfig.HERO_QUALITY_SSS;
    setPicture(view, 'lod_ani', hasGlow ? 'ui://Head/ani_herohead' : '');
  }

  /** Shows the picture of the hero or troop type. Some components have it in a part of their own. */
  private showPortrait(view: UiComponent): void {
    const portrait = this.isArmy ? this.getArmyIconURL() : this.getHeroIconURL();
    if (this.m_Type === Subject.TROOP_OF_HERO) {
      setPicture(view.findChild('com_army'), 'lod_icon', portrait);
      return;
    }
    const isShown = setPicture(view, 'lod_icon', portrait);
    if (!isShown) setPicture(view.findChild('com_icon'), 'lod_icon', portrait);
  }

  /** Shows country, level, name and stars. The level is only known for a hero or troop type that a player owns. */
  private showTexts(view: UiComponent, unitRow: UnitRow): void {
    const ownedUnit = this.m_dataHero;
    const country = view.findChild('text_area');
    if (country) country.text = TemplateReader.getLanguageById(countryName(unitRow.country as number));
    const level = view.findChild('text_lv');
    if (level) {
      level.visible = !!ownedUnit;
      level.text = String(ownedUnit?.lv ?? '');
    }
    const name = view.findChild('text_name');
    if (name) {
      const showsRank = this.m_objParam.isShowAddLevel;
      name.text = showsRank ? ComFunConfig.withRank(unitRow.name, ownedUnit?.rank) : String(unitRow.name ?? '');
    }
    const stars = Number(ownedUnit?.star ?? unitRow.star ?? unitRow.initStar) || NO_STARS;
    view.findChild('com_star')?.setPage('c_star', stars);
  }

  /** Below a hero: names the troop type that he leads, once the player has unlocked the barracks. */
  private showTroop(view: UiComponent): void {
    const showsTroop =
      this.m_objParam.isShowArmy === 1 && !this.isArmy && !!FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_CAMP);
    view.setPage('cArmy', showsTroop);
    const field = showsTroop ? view.findChild('text_army') : null;
    if (!field) return;
    const troopId = this.m_dataHero?.itArmy;
    const troop = troopId ? TemplateReader.getTemplateById(TemplateReader.ARMY, troopId) : undefined;
    field.text = troop
      ? TemplateReader.getLanguageById(LED_TROOP_TEXT, [troop.name, ResConfig.getTxtQulityColor(troop.quality + 1)])
      : TemplateReader.getLanguageById(NO_TROOP_TEXT);
  }

  /** Shows the hit points as a share from 0 to 1. `undefined` hides the bar. */
  setArmyHP(share?: number): void {
    if (share === undefined) {
      this.m_cStatus?.setSelectedIndex(HpPage.HIDDEN);
      return;
    }
    if (this.m_barArmyHp) {
      this.m_barArmyHp.max = 100;
      this.m_barArmyHp.value = 100 * share;
    }
    if (this.m_cStatus) this.m_cStatus.selectedIndex = share === 0 ? HpPage.FALLEN : HpPage.SHOWN;
  }

  // URLs of the pictures. Heroes and troop types have the same backgrounds and frames, but other portraits.

  /** Background behind the portrait, in the color of its quality. */
  getHeroIconBgURL(): string {
    const frameQuality = this.grade + 1;
    switch (this.m_objParam.resType ?? BUST) {
      case BUST:
        return ResConfig.getHeroBustBgUrl(frameQuality);
      case INN:
        return ResConfig.getInnHeroHalfBgUrl(frameQuality);
      default:
        return ResConfig.getHeroHalfBgUrl(frameQuality);
    }
  }

  /** The same for troop types, as `getArmyIconFrameURL` is. */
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

const FIRST_PAGE = 0;
const NO_STARS = 0;
// What `initUI` fills.
const STATE_CONTROLLERS = ['status', 'cArmy', 'c_activity', 'c_county', 'c_union'];
const PICTURE_LOADERS = ['lod_bg', 'lod_bottom', 'lod_frame', 'lod_icon', 'lod_job', 'lod_quality', 'lod_ani'];
const TEXT_FIELDS = ['text_area', 'text_lv', 'text_name', 'text_army'];

/** Empties the component of a portrait, for a place without a hero. */
function clearSlot(component: UiComponent): void {
  for (const name of STATE_CONTROLLERS) component.setPage(name, FIRST_PAGE);
  component.findChild('com_star')?.setPage('c_star', NO_STARS);
  for (const name of PICTURE_LOADERS) {
    const loader = component.findChild(name);
    if (loader) loader.icon = '';
  }
  setPicture(component.findChild('com_icon'), 'lod_icon', '');
  for (const name of TEXT_FIELDS) {
    const field = component.findChild(name);
    if (field) field.text = '';
  }
}

/** Sets the picture `name` in a component. Returns whether the component has such a picture. */
function setPicture(component: UiObject | null, name: string, url: string): boolean {
  const loader = (component as UiComponent | null)?.findChild(name);
  if (loader) loader.icon = url;
  return !!loader;
}
