import { ComFunConfig } from '../../core/ComFunConfig';
import { ComPublicData } from '../../core/ComPublicData';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { guideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { splitList } from '../../core/splitList';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import { Callback } from '../../engine/Callback';
import type { Skeleton } from '../../engine/Skeleton';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { QF_SoundManager } from '../../ui/framework/QF_SoundManager';
import { SkeletonTemplet } from '../../ui/framework/SkeletonTemplet';
import type { ComSelectItem } from '../../ui/widgets/ComSelectItem';
import { ComSlot } from '../../ui/widgets/ComSlot';
import type { ArmyClassData, ArmyRow } from '../troops/ArmyClassData';
import { HeroRange } from '../panels/window/HeroAndCampUIData';
import { CampData } from '../troops/CampData';
import { CampLogic } from '../troops/CampLogic';
import type { CommonHeroShowParam } from './CommonHeroShowParam';
import { HeroData } from './HeroData';
import { HeroLogic } from './HeroLogic';
import { SoulsFor } from './heroSouls';
import { shareButton } from './shareUnit';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const HERO = 0;
const TROOP = 1;
const NEW = 0;
const DUPLICATE = 1;
/** Page of a skill's slot that hides the level. */
const WITHOUT_LEVEL = 1;
/** Page of the share button that opens its list upwards. */
const OPENS_UPWARDS = 1;
/** Fields in the description of a skill for `COMMON_ITEM_VIEWINFOPOPUP`. */
const FIRST_LEVEL = 1;
const USUAL_MODE = 0;

/** Index of the group that contains the main skill in the parameter `refining` of `troopSkills`. */
const MAIN_SKILL_GROUP = 2;
/** The id of a troop skill ends in 01, and in 02 after its awakening. */
const AWAKENED_ENDING = 2;
const SECONDS_UNTIL_CLOSABLE = 1;

const SOULS_INSTEAD_TEXT = 702176;
const A_TROOP_TEXT = 703001;
const ASK_BIND_TEXT = 201211;
const SHOW_HERO_TEXT = 501088;
/**
 * Name of the tutorial action that ends the tutorial of the tavern. During this action, closing this window must not
 * complete a tutorial step.
 */
const TAVERN_END_ACTION = 'PubGuideOver';
const GRADES: Record<number, string> = { 2: 'B', 3: 'A', 4: 'S', 5: 'SS', 6: 'SSS' };

export const getHeroPotential = (potential: number | string): string => GRADES[Number(potential)] ?? 'SSSSSSS';

/** Awakened skills from a list without their endings, such as 12302 from "123". */
function awakenedSkills(bases: string): number[] {
  return splitList(bases).map((base) => 100 * Number(base) + AWAKENED_ENDING);
}

/**
 * The skills that a troop type can get by refinement, in their awakened form. `refining` has groups of skills,
 * "skill,skill|skill|…". The main skill comes from the third group, or is `defaultSkill` if there is no such group.
 */
export function troopSkills(refining: string, defaultSkill: number): { main: number; others: number[] } {
  const groups = refining.split('|').filter(Boolean).map(awakenedSkills);
  const mainGroup = groups[MAIN_SKILL_GROUP];
  const otherSkills = groups.filter((group) => group !== mainGroup).flat();
  // The window lists the last skill first.
  return { main: mainGroup?.[0] ?? defaultSkill, others: otherSkills.reverse() };
}

/**
 * Window that shows a hero or a troop type that the player has just won. `showHero` or `showTroops` draws it. A tap
 * closes it (`closeInterface`), but first offers new troops to a hero who has none.
 */
export class CommonHeroShow extends QF_Dialog<'Common/Pubheroshow'> {
  private pageData!: CommonHeroShowParam;
  private m_showType = HERO;
  private m_nTempleID = 0;
  private m_timeOpen = 0;
  private m_aniHeroShowHero: Skeleton | null = null;
  private skills: number[] = [];
  private readonly m_cShard: ComSelectItem;

  constructor() {
    super('Common/Pubheroshow');
    const { view } = this;
    view.getChild('lod_bg').url = ResConfig.getHeroShowBg();
    for (const place of [view.getChild('lod_bg'), view.getChild('bannershow'), view.getChild('lod_pos')])
      place.onClick(this, this.closeInterface);
    this.m_cShard = shareButton(view.getChild('btn_share'), () => this.ownUnit);
    view.getChild('btn_share').setPage('c_pos', OPENS_UPWARDS);
    const skills = view.getChild('list_skill');
    skills.setRenderer(this, this.drawSkill);
    this.coverScreen(view.getChild('lod_bg'));
  }

  /** Shows the hero or troop type that `record` names. The window does not open if the tables lack it. */
  override onDisplay(record: CommonHeroShowParam): boolean {
    const hero = Number(record.heroID) || 0;
    const id = hero || Number(record.armyID) || 0;
    const isKnown = !!TemplateReader.getTemplateById(hero ? TemplateReader.HERO : TemplateReader.ARMY, id);
    if (!isKnown) return false;

    super.onDisplay(record);
    this.pageData = record;
    this.m_showType = hero ? HERO : TROOP;
    this.m_nTempleID = id;
    this.m_timeOpen = TimeUtil.curStimeStamp;
    const { view } = this;
    this.m_cShard.onDisplay();
    // Shows the share button if the player owns the hero or troop type already.
    this.belongingsChanged();
    view.setPage('c_type', this.m_showType);
    view.setPage('c_hero', this.isNew ? NEW : DUPLICATE);
    if (hero) {
      this.showHero();
      QF_SoundManager.playHeroShowSound(hero);
    } else this.showTroops();

    // Grade and name fade in first. Then the text "New!" pops up, if it is shown.
    view.getTransition('ani_show').play(Callback.of(null, () => view.getTransition('t0').play()));
    return true;
  }

  /**
   * Called when the player's heroes or troops have changed. The new hero or troop type may arrive only after this
   * window has opened, and can be shared from then on.
   */
  protected override belongingsChanged(): void {
    this.view.getChild('btn_share').visible = !!this.ownUnit && FunctionManage.inst.IsOpen(FunctionManageIdx.CHAT_USE);
  }

  /** The shown hero or troop type if the player owns it, else null. Only owned heroes and troop types can be shared. */
  private get ownUnit() {
    const hero = this.m_showType === HERO ? HeroData.getHeroById(this.m_nTempleID) : null;
    const troops = this.m_showType === TROOP ? CampData.inst.getCamp(this.m_nTempleID) : null;
    return hero ? { hero } : troops?.uid ? { troops } : null;
  }

  private get isNew(): boolean {
    const newUnits = this.m_showType === HERO ? HeroLogic.getHeroMap : CampLogic.getCampMap;
    return newUnits[this.m_nTempleID] || this.pageData.isNew;
  }

  /** Shows what heroes and troop types have in common: name, grade, country, stars and job. */
  private showHead(row: { name: unknown; country: unknown; job: unknown }, grade: unknown, star: number): void {
    const { view } = this;
    for (const name of ['lod_grade', 'lod_grade1'] as const) {
      ComFunConfig.getzZICON(view.getChild(name), Number(grade));
      // The opening animation fades the grade in.
      view.getChild(name).alpha = 0;
    }
    view.getChild('lod_halo').url = ResConfig.getHeroHaloUrl(Number(grade));
    view.getChild('text_name3').text = String(row.name);
    const country = HeroData.getCountry(Number(row.country));
    view.getChild('lod_country').url = country.icon;
    view.getChild('text_country').text = country.text;
    view.getChild('com_star').setPage('c_star', star);
    const job = view.getChild('com_solider');
    job.getChild('lod_job').icon = HeroData.HERO_JOB[Number(row.job) - 1] ?? '';
    job.getChild('text_job').text = HeroData.getJobName(Number(row.job));
  }

  // Drawing a hero

  private get heroRow() {
    return TemplateReader.getTemplateById(TemplateReader.HERO, this.m_nTempleID)!;
  }

  private get star(): number {
    return this.pageData.heroStar > 0 ? this.pageData.heroStar : this.heroRow.star;
  }

  /** Shows the hero's description, his battle skills and his animated figure. Completes a step of the tutorial. */
  private showHero(): void {
    const { view, heroRow } = this;
    this.showHead(heroRow, heroRow.potential, this.star);
    // What the hero is good at, as ids of the table `Tips`.
    const tagIds = splitList(heroRow.tipsId);
    const tags = view.getChild('lst_goodAtList');
    tags.itemRenderer = (index: number, tag: UiOf<'Common/Pubheroshow.lst_goodAtList_item'>) =>
      (tag.getChild('text_des').text = HeroData.getTipName(tagIds[index]));
    tags.numItems = tagIds.length;
    view.getChild('text_des').text = heroRow.Desc;
    this.skills = HeroData.getHeroFightingSkill(this.m_nTempleID);
    view.getChild('list_skill').numItems = this.skills.length;
    // `showFigure` shows nothing while the figure's files are not loaded.
    GameEventManager.on(GameEventType.SKELETON_TEMPLET_COMPLETE, this, this.onFigureLoaded);
    this.removeFigure();
    this.showFigure();
    guideDone();
  }

  /** Shows a battle skill of the hero. A tap on the skill explains it. */
  private drawSkill(index: number, row: UiOf<'Common/Pubheroshow.list_skill_item'>): void {
    const slot = row.getChild('comSlot');
    const skill = this.skills[index];
    ComSlot.createEx(slot, { type: GameDataConfig.COST_TYPE_SKILL, itemID: skill });
    slot.setPage('c_lv', WITHOUT_LEVEL);
    row.getChild('title').text = TemplateReader.getTemplateById(TemplateReader.SKILL, skill)?.name ?? '';
    row.offAll(this);
    row.onClick(this, () => {
      const description = [ComSlot.SKILL, skill, FIRST_LEVEL, USUAL_MODE, index, this.m_nTempleID].join(':');
      openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, { str: description });
    });
  }

  private onFigureLoaded(id: number | string): void {
    if (!this.m_aniHeroShowHero && Number(id) === this.m_nTempleID) this.showFigure();
  }

  private showFigure(): void {
    const figure = SkeletonTemplet.inst.createSkeleton(this.m_nTempleID);
    if (!figure) return;
    this.m_aniHeroShowHero = figure;
    this.view.getChild('gra_hero').node.addChild(figure);
    figure.play(0, true);
  }

  private removeFigure(): void {
    this.m_aniHeroShowHero?.destroy();
    this.m_aniHeroShowHero = null;
  }

  // Drawing a troop type

  private get troopRow(): ArmyRow {
    return TemplateReader.getTemplateById(TemplateReader.ARMY, this.m_nTempleID)!;
  }

  /** The player's troops of this type. If new ones are not stored yet, returns those that were passed to the window. */
  private findTroop(): Partial<ArmyClassData> | null | undefined {
    const troop = CampData.inst.getCamp(this.m_nTempleID);
    // Troops that are not stored have only the data of the table, and no uid.
    const isStored = !!troop?.uid;
    const wonTroop = this.pageData.armyData as Partial<ArmyClassData> | null;
    return isStored ? troop : (wonTroop ?? troop);
  }

  /** Shows the troop type with the description of its main skill, and a list of its other possible skills. */
  private showTroops(): void {
    const { view, troopRow } = this;
    this.removeFigure();
    this.showHead(troopRow, troopRow.quality, troopRow.initStar);
    const troop = this.findTroop();
    const possibleSkills = troop?.armyData?.sk1 ?? troopRow.sk1;
    const normalAttack = Number(troop?.skills?.[0]) || 0;
    // If `possibleSkills` has no main skill, the normal attack is shown in its place.
    const { main, others } = troopSkills(possibleSkills, normalAttack);
    const otherSkills = view.getChild('lst_skill');
    otherSkills.itemRenderer = (index: number, item: UiOf<'Common/Pubheroshow.lst_skill_item'>) =>
      showTroopSkill(item.getChild('comSlot'), `${ComSlot.A_SKILLS}:${others[index]}:${SysGameConfig.HERO_LV_MAX}`);
    otherSkills.numItems = others.length;
    showTroopSkill(view.getChild('com_skill').getChild('comSlot'), `${ComSlot.A_SKILLS}:${main}:1`);
    view.getChild('text_skillname').text = TemplateReader.getTemplateById(TemplateReader.ARMYSKILL, main)?.name ?? '';
    view.getChild('text_des_army').text = CampData.inst.getactParam(main);
    view.getChild('lod_army').url = ResConfig.getArmyAllBodyUrl(this.m_nTempleID);
  }

  // Showing whether the unit is new or a duplicate

  override DisplaySuccess(): void {
    super.DisplaySuccess();
    const { view, m_nTempleID: id, isNew } = this;
    view.setPage('c_hero', isNew ? NEW : DUPLICATE);
    // The next time, the same hero or troop type is a duplicate.
    if (isNew) (this.m_showType === HERO ? HeroLogic.getHeroMap : CampLogic.getCampMap)[id] = false;
    else view.getChild('text_change').text = this.m_showType === HERO ? this.heroSoulsText() : this.troopSoulsText();
  }

  /** Says how many souls the player gets instead of a hero whom he already has. */
  private heroSoulsText(): string {
    const { heroRow, star } = this;
    const starRow = TemplateReader.getTemplateById(TemplateReader.HEROSTAR, star);
    const souls = HeroData.getHeroSoulNum(heroRow, starRow, SoulsFor.DUPLICATE);
    const kind = TemplateReader.getLanguageById(Text.HERO);
    return TemplateReader.getLanguageById(SOULS_INSTEAD_TEXT, [kind, souls, heroRow.name]);
  }

  /** Says how many souls the player gets instead of a troop type that he already has. */
  private troopSoulsText(): string {
    const { troopRow } = this;
    const starRow = TemplateReader.getTemplateById(TemplateReader.ARMYSTAR, troopRow.initStar);
    const souls = CampData.inst.getArmySoulNum(troopRow, starRow, SoulsFor.DUPLICATE);
    const kind = TemplateReader.getLanguageById(A_TROOP_TEXT);
    return TemplateReader.getLanguageById(SOULS_INSTEAD_TEXT, [kind, souls, troopRow.name]);
  }

  // Closing the window

  /**
   * Called when the player taps the window. A tap right after its opening does not close it. New troops are first
   * offered to a hero of the campaign team who has none.
   */
  override closeInterface(): void {
    const hasJustOpened = Math.abs(TimeUtil.curStimeStamp - this.m_timeOpen) <= SECONDS_UNTIL_CLOSABLE;
    if (hasJustOpened) {
      // The tutorial has asked for this tap, so begin its step again.
      if (SysGameConfig.GUIDE_ONGOING) ManageBasis.GuideMain?.RunGuide(SysGameConfig.GUIDE_CURSTEPID);
      return;
    }
    const showsNewTroops = this.m_showType === TROOP && this.view.findController('c_hero')!.selectedIndex === NEW;
    // `getZXIsEmptyArmy` is true if every hero of the campaign team already leads troops.
    const canGiveTroopsToTeam = () =>
      !HeroData.getZXIsEmptyArmy() && FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_CAMP);
    if (showsNewTroops && canGiveTroopsToTeam()) {
      this.offerTroops();
      return;
    }
    this.close();
    // A mission may have rewarded the player with this hero: offers to open the hero window.
    if (this.m_showType === HERO) this.offerHeroWindow();
  }

  /** Asks whether a hero should lead the new troops. Both answers close this window. */
  private offerTroops(): void {
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById(ASK_BIND_TEXT),
      cantClose: true,
      okHandler: Callback.of(this, this.bindTroops, [this.m_nTempleID]),
      cancelHandler: Callback.of(this, this.close),
    });
  }

  private close(): void {
    super.closeInterface();
  }

  /**
   * Opens the hero window, where the player gives the new troops to a hero. The window suggests a hero without troops
   * who fights at the same range, and highlights the button that gives him troops.
   */
  private bindTroops(armyId: number): void {
    const range = this.troopRow.job > GameDataConfig.CLOSE_HERO_MAX ? HeroRange.FAR : HeroRange.CLOSE;
    const isHeroWindowOpen = ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.HERO_CAMP_UI);
    if (isHeroWindowOpen) {
      const isButtonHighlighted = true;
      GameEventManager.event(GameEventType.ARMY_GET_HERO_EVENT, [isButtonHighlighted, range, armyId]);
    } else {
      const wantedHero = range === HeroRange.CLOSE ? { selectTopJobPt: 1 } : { selectTopBackPt: 1 };
      // The window selects a suitable hero, and offers him the troops `bindArmyID` when the player taps his button for
      // troops.
      openPanel(PanelManageIdx.HERO_CAMP_UI, {
        selectSingle: 1,
        isShowGuideFrame: true,
        ...wantedHero,
        bindArmyID: armyId,
      });
    }
    this.close();
  }

  /** Offers to open the hero window if the hero was the reward of a mission (`GUIDE_MISSION_GETREWARDS`). */
  private offerHeroWindow(): void {
    if (!SysGameConfig.GUIDE_MISSION_GETREWARDS) return;
    SysGameConfig.GUIDE_MISSION_GETREWARDS = false;
    const { potential, name } = this.heroRow;
    const selectID = this.m_nTempleID;
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.NOTICE,
      content: TemplateReader.getLanguageById(SHOW_HERO_TEXT, [getHeroPotential(potential), name]),
      cantClose: true,
      okHandler: Callback.of(null, () => openPanel(PanelManageIdx.HERO_CAMP_UI, { type: 0, selectID })),
    });
  }

  override onHide(): void {
    super.onHide();
    this.m_cShard.onHide();
    this.removeFigure();
    GameEventManager.event(GameEventType.COMMON_HERO_SHOW_HIDE);
    if (SysGameConfig.GUIDE_ACTION !== TAVERN_END_ACTION) guideDone();
    this.askForRating();
  }

  /** Opens the window that asks for a rating in the app store, if it is due. */
  private askForRating(): void {
    const rating = ManageBasis.classes.ComWellComment;
    if (!rating || rating.SHOW_COMMON_WELL_COMMENT < 0) return;
    const due = Object.assign(new ComPublicData(), { tab: rating.SHOW_COMMON_WELL_COMMENT });
    rating.SHOW_COMMON_WELL_COMMENT = -1;
    ManageBasis.PanelManage.showPanel(PanelManageIdx.COMMON_WELL_COMMENT, due);
  }
}

function showTroopSkill(slot: UiOf<'Common/Com_Slot_Default'>, entry: string): void {
  ComSlot.setComSlot(slot, entry, false);
  slot.setPage('c_lv', WITHOUT_LEVEL);
}
