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
import { CampData } from '../troops/CampData';
import { CampLogic } from '../troops/CampLogic';
import type { CommonHeroShowParam } from './CommonHeroShowParam';
import { HeroData } from './HeroData';
import { HeroLogic } from './HeroLogic';
import { shareButton } from './shareUnit';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const HERO = 0;
const TROOP = 1;
const NEW = 0;
const DUPLICATE = 1;
/**
 * Value of the parameter `kind` of `getHeroSoulNum`: the souls (items that raise a hero's star) that the player gets
 * for a duplicate hero.
 */
const RETURNED_SOULS = 2;
/** Index of the group that contains the main skill in the parameter `refining` of `troopSkills`. */
const MAIN_SKILL_GROUP = 2;
const SECOND_LEVEL = 2;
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

/**
 * Main skill of a troop type, and its other skills in the order in which this window shows them. `first` is the main
 * skill if `refining` (column `sk1`) has none.
 */
export function troopSkills(refining: string, first: number): { main: number; others: number[] } {
  const groups = refining
    .split('|')
    .filter(Boolean)
    .map((group) => splitList(group).map((base) => 100 * Number(base) + SECOND_LEVEL));
  return {
    main: groups[MAIN_SKILL_GROUP]?.[0] ?? first,
    others: groups
      .filter((_group, index) => index !== MAIN_SKILL_GROUP)
      .flat()
      .reverse(),
  };
}

/** Window that shows a hero or a troop type that the player has just won. */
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
    view.getChild('btn_share').setPage('c_pos', 1);
    const skills = view.getChild('list_skill');
    skills.setRenderer(this, this.drawSkill);
    this.coverScreen(view.getChild('lod_bg'));
  }

  override onDisplay(record: CommonHeroShowParam): boolean {
    const hero = Number(record.heroID) || 0;
    const id = hero || Number(record.armyID) || 0;
    if (!TemplateReader.getTemplateById(hero ? TemplateReader.HERO : TemplateReader.ARMY, id)) return false;
    super.onDisplay(record);
    this.pageData = record;
    this.m_showType = hero ? HERO : TROOP;
    this.m_nTempleID = id;
    this.m_timeOpen = TimeUtil.curStimeStamp;
    const { view } = this;
    this.m_cShard.onDisplay();
    this.belongingsChanged();
    view.setPage('c_type', this.m_showType);
    view.setPage('c_hero', this.isNew ? NEW : DUPLICATE);
    if (hero) {
      this.showHero();
      QF_SoundManager.playHeroShowSound(hero);
    } else this.showTroops();
    view.getTransition('ani_show').play(Callback.of(null, () => view.findTransition('t0')?.play()));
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
    const flags = this.m_showType === HERO ? HeroLogic.getHeroMap : CampLogic.getCampMap;
    return flags[this.m_nTempleID] || this.pageData.isNew;
  }

  private showHead(row: { name: unknown; country: unknown; job: unknown }, grade: unknown, star: number): void {
    const { view } = this;
    for (const name of ['lod_grade', 'lod_grade1'] as const) {
      ComFunConfig.getzZICON(view.getChild(name), Number(grade));
      view.getChild(name).alpha = 0;
    }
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

  private showHero(): void {
    const { view, heroRow: row } = this;
    this.showHead(row, row.potential, this.star);
    const tips = splitList(row.tipsId);
    const tags = view.getChild('lst_goodAtList');
    tags.itemRenderer = (index: number, tag: UiOf<'Common/Pubheroshow.lst_goodAtList_item'>) =>
      (tag.getChild('text_des').text = HeroData.getTipName(tips[index]));
    tags.numItems = tips.length;
    view.getChild('text_des').text = row.Desc;
    this.skills = HeroData.getHeroFightingSkill(this.m_nTempleID);
    view.getChild('list_skill').numItems = this.skills.length;
    GameEventManager.on(GameEventType.SKELETON_TEMPLET_COMPLETE, this, this.onFigureLoaded);
    this.removeFigure();
    this.showFigure();
    guideDone();
  }

  private drawSkill(index: number, row: UiOf<'Common/Pubheroshow.list_skill_item'>): void {
    const slot = row.getChild('comSlot');
    const skill = this.skills[index];
    ComSlot.createEx(slot, { type: GameDataConfig.COST_TYPE_SKILL, itemID: skill });
    slot.setPage('c_lv', 1);
    row.getChild('title').text = TemplateReader.getTemplateById(TemplateReader.SKILL, skill)?.name ?? '';
    row.offAll(this);
    row.onClick(this, () =>
      openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, {
        str: [ComSlot.SKILL, skill, 1, 0, index, this.m_nTempleID].join(':'),
      }),
    );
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

  private showTroops(): void {
    const { view, troopRow: row } = this;
    this.removeFigure();
    this.showHead(row, row.quality, row.initStar);
    const record = CampData.inst.getCamp(this.m_nTempleID);
    const troop = record?.uid ? record : ((this.pageData.armyData as Partial<ArmyClassData> | null) ?? record);
    const { main, others } = troopSkills(troop?.armyData?.sk1 ?? row.sk1, Number(troop?.skills?.[0]) || 0);
    const list = view.getChild('lst_skill');
    list.itemRenderer = (index: number, item: UiOf<'Common/Pubheroshow.lst_skill_item'>) =>
      showTroopSkill(item.getChild('comSlot'), `${ComSlot.A_SKILLS}:${others[index]}:${SysGameConfig.HERO_LV_MAX}`);
    list.numItems = others.length;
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
    if (isNew) (this.m_showType === HERO ? HeroLogic.getHeroMap : CampLogic.getCampMap)[id] = false;
    else view.getChild('text_change').text = this.returnedSoulsText();
  }

  private returnedSoulsText(): string {
    if (this.m_showType === HERO) {
      const souls = HeroData.getHeroSoulNum(
        this.heroRow,
        TemplateReader.getTemplateById(TemplateReader.HEROSTAR, this.star),
        RETURNED_SOULS,
      );
      return TemplateReader.getLanguageById(SOULS_INSTEAD_TEXT, [
        TemplateReader.getLanguageById(Text.HERO),
        souls,
        this.heroRow.name,
      ]);
    }
    const row = this.troopRow;
    const souls = CampData.inst.getArmySoulNum(
      row,
      TemplateReader.getTemplateById(TemplateReader.ARMYSTAR, row.initStar),
      RETURNED_SOULS,
    );
    return TemplateReader.getLanguageById(SOULS_INSTEAD_TEXT, [
      TemplateReader.getLanguageById(A_TROOP_TEXT),
      souls,
      row.name,
    ]);
  }

  // Closing the window

  override closeInterface(): void {
    if (Math.abs(TimeUtil.curStimeStamp - this.m_timeOpen) <= SECONDS_UNTIL_CLOSABLE) {
      if (SysGameConfig.GUIDE_ONGOING) ManageBasis.GuideMain?.RunGuide(SysGameConfig.GUIDE_CURSTEPID);
      return;
    }
    const asks =
      this.m_showType === TROOP &&
      !HeroData.getZXIsEmptyArmy() &&
      FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_CAMP) &&
      this.view.findController('c_hero')!.selectedIndex === NEW;
    if (asks) {
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        content: TemplateReader.getLanguageById(ASK_BIND_TEXT),
        cantClose: true,
        okHandler: Callback.of(this, this.bindTroops, [this.m_nTempleID]),
        cancelHandler: Callback.of(this, this.close),
      });
      return;
    }
    this.close();
    if (this.m_showType === HERO) this.offerHeroWindow();
  }

  private close(): void {
    super.closeInterface();
  }

  /** Opens the hero window, where the player chooses a hero for the new troops. */
  private bindTroops(armyId: number): void {
    const kind = this.troopRow.job > GameDataConfig.CLOSE_HERO_MAX ? 2 : 1;
    if (ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.HERO_CAMP_UI))
      GameEventManager.event(GameEventType.ARMY_GET_HERO_EVENT, [true, kind, armyId]);
    else
      openPanel(PanelManageIdx.HERO_CAMP_UI, {
        selectSingle: 1,
        isShowGuideFrame: true,
        ...(kind === 1 ? { selectTopJobPt: 1 } : { selectTopBackPt: 1 }),
        bindArmyID: armyId,
      });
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
    const rating = ManageBasis.classes.ComWellComment;
    if (!rating || rating.SHOW_COMMON_WELL_COMMENT < 0) return;
    const due = Object.assign(new ComPublicData(), { tab: rating.SHOW_COMMON_WELL_COMMENT });
    rating.SHOW_COMMON_WELL_COMMENT = -1;
    ManageBasis.PanelManage.showPanel(PanelManageIdx.COMMON_WELL_COMMENT, due);
  }
}

function showTroopSkill(slot: UiOf<'Common/Com_Slot_Default'>, entry: string): void {
  ComSlot.setComSlot(slot, entry, false);
  slot.setPage('c_lv', 1);
}
