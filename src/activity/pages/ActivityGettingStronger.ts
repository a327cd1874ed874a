import { BattleType } from '../../core/BattleType';
import { CampaginLogic } from '../../battle/CampaginLogic';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { ManageBasis } from '../../core/ManageBasis';
import { heroName } from '../../core/names';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { splitList, splitPlaces } from '../../core/splitList';
import { SysGameConfig } from '../../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { HeroLogic } from '../../hero/heroes/HeroLogic';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { GuideMissionLogic, LineupReward } from '../../tasks/GuideMissionLogic';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityLogic } from '../ActivityLogic';
import { ActivityPage } from '../ActivityPage';
import type { ActivityParam } from '../ActivityParam';
import { drawDayBox } from '../offerCard';
import { drawStateButton } from '../stateButton';
import { isListed, isSeenToday } from '../gettingStronger';
import { type BStrongerClass, getContrastInfo, gradeOf } from '../strengthCompared';

type Lineup = RowOf<typeof TemplateReader.LINEUPRECOMMEND>;
type Tab = UiOf<'Welfare/GettingStronger.lst_tab_item'>;
type Area = UiOf<'Welfare/GettingStronger.com_power.lst_contrast_item'>;
const { API } = Proto;

const BASIC_LINEUPS = 1;
const POWER_STEPS = 2;
const ADVICE_ROWS = 3;
const BEST_LINEUPS = 7;
const HIGHEST_POTENTIAL = 6;
const NOT_OWNED = 12;
const TabName = [108252, 108253, 108254] as const;
const REWARD_TEXT = 108262;
const TOP_FIVE_TEXT = 108251;
const NOT_THERE_YET_TEXT = 110175;
const COMPARISON_PAGE = 2;
const SEEN_KEYS = [
  SysGameConfig.GAME_STORAGE_LEGION_GETTING_STRONGER_0,
  SysGameConfig.GAME_STORAGE_LEGION_GETTING_STRONGER_1,
];

const rowsOfType = (type: number) =>
  TemplateReader.getTemplateArray(TemplateReader.LINEUPRECOMMEND).filter((row) => row.type === type && isListed(row));
const heroesOf = ({ heroid }: Lineup) => splitList(heroid).map(Number);
const owns = (hero: number) => !!ManageBasis.classes.HeroData.getHeroById(hero);
const flagsOf = ({ id }: Lineup) => CharData.LineUp?.recommend[id] ?? 0;

/**
 * Sorts line-ups (recommended teams of heroes): first those that the player can complete, last those that are
 * completed.
 */
const LineUpTMSort = (a: Lineup, b: Lineup): number =>
  (flagsOf(a) & LineupReward.COMPLETE) - (flagsOf(b) & LineupReward.COMPLETE) ||
  Number(heroesOf(b).every(owns)) - Number(heroesOf(a).every(owns)) ||
  a.id - b.id;

const isHidden = (hero: number) =>
  TemplateReader.getTemplateById(TemplateReader.HERO, hero)?.potential === HIGHEST_POTENTIAL &&
  !HeroLogic.getIsShowHero(hero);

/** Recommended line-ups, and a comparison with the values that players of the same level usually have. */
export class ActivityGettingStronger extends ActivityPage<'Welfare/GettingStronger'> {
  protected override readonly background = 'warroom';
  protected override readonly hero = 1006;
  /** Selected page: 0 and 1 show line-ups, 2 shows the comparison. */
  private LasetTabIndex = 0;

  constructor() {
    super('Welfare/GettingStronger', [E.HERO_STATUS_UPDATE, E.CAMP_ACTIVE, E.TEMPLE_ARTIFACT, E.TEMPLE_DRUMSPECTRUM]);
    const tabs = this.view.getChild('lst_tab');
    tabs.on('clickitem', this, () => this.TabListClickItem(this.pages[tabs.selectedIndex]));
  }

  private get pages(): number[] {
    return rowsOfType(BEST_LINEUPS).length ? [0, 1, COMPARISON_PAGE] : [0, COMPARISON_PAGE];
  }

  override onDisplay(record: ActivityParam): boolean {
    if (record.tab) this.LasetTabIndex = this.pages.includes(record.tab - 1) ? record.tab - 1 : 0;
    const isShown = super.onDisplay(record);
    const redraw = () => this.binding.update();
    GameEventManager.onMsg(API.ProtoMission_MissionGetTopFivePowerRewardReq, this, redraw);
    GameEventManager.onMsg(API.ProtoMission_MissionGetRecommendRewardReq, this, redraw);
    return isShown;
  }

  override onHide(): void {
    super.onHide();
    this.RedPointUpData();
  }

  private TabListClickItem(page: number): void {
    if (page !== this.LasetTabIndex) this.RedPointUpData();
    this.LasetTabIndex = page;
    this.binding.update();
    this.view.getChild('lst_lineup').scrollToView(0);
  }

  /**
   * Called when the player leaves a page with line-ups. Its unwatched battles cause no red dot for the rest of the day.
   */
  private RedPointUpData(): void {
    const key = SEEN_KEYS[this.LasetTabIndex];
    if (!key || isSeenToday(this.LasetTabIndex ? BEST_LINEUPS : BASIC_LINEUPS)) return;
    GameLocalStorage.setItem(key, Math.floor(CharData.time));
    if (this.LasetTabIndex) ActivityLogic.isGettingStrongerShowRed2 = true;
    else ActivityLogic.isGettingStrongerShowRed1 = true;
    GameEventManager.event(E.ACTIVITY_UPDATE);
  }

  refresh(): void {
    const { view, pages, LasetTabIndex: page } = this;
    const tabs = view.getChild('lst_tab');
    tabs.setRenderer(this, (index: number, item: Tab) => this.TabRenderer(item, pages[index]));
    tabs.numItems = pages.length;
    tabs.selectedIndex = pages.indexOf(page);
    view.setPage('cTab', page);
    if (page === COMPARISON_PAGE) this.drawPower();
    else this.drawLineups(page ? BEST_LINEUPS : BASIC_LINEUPS);
  }

  private TabRenderer(item: Tab, page: number): void {
    item.getChild('title').text = TemplateReader.getLanguageById(TabName[page]);
    item.showRedPoint(
      page === COMPARISON_PAGE
        ? ActivityLogic.getGettingStrongerShowRed1()
        : ActivityLogic.getGettingStrongerShowRed2(page ? BEST_LINEUPS : BASIC_LINEUPS),
    );
  }

  private drawLineups(type: number): void {
    const lineups = rowsOfType(type).sort(LineUpTMSort);
    const list = this.view.getChild('lst_lineup');
    list.setRenderer(this, (index: number, item: UiOf<'Welfare/GettingStronger.lst_lineup_item'>) =>
      this.LineUpRenderer(lineups[index], item),
    );
    list.numItems = lineups.length;
  }

  private LineUpRenderer(lineup: Lineup, item: UiOf<'Welfare/GettingStronger.lst_lineup_item'>): void {
    const { id, title, tips, gp, number, rewards, rewards2 } = lineup;
    const heroes = heroesOf(lineup);
    const flags = flagsOf(lineup);
    const isWatched = !!CharData.LineUp?.pass[id];
    item.name = `lineup_${id}`;
    item.getChild('title').text = title;
    item.getChild('text_tips').text = tips;
    item.getChild('text_gp').text = `${gp} · ${number}`;
    item.getChild('text_name').text = splitList(lineup.heroid_leader).map(heroName).join(', ');
    const slots = item.getChild('lst_hero');
    slots.itemRenderer = (at: number, slot: UiComponent) => this.ShowLineUpHeroInfo(slot, heroes[at]);
    slots.numItems = heroes.length;
    const owned = heroes.filter(owns).length;
    item.getChild('text_num').text = TemplateReader.getLanguageById(Text.OWNED_OF, [owned, heroes.length]);
    const status = flags & LineupReward.COMPLETE ? CLAIMED : owned === heroes.length ? CLAIMABLE : WAITING;
    drawDayBox(item.getChild('com_box'), { title: '', rewards, status }, () =>
      GuideMissionLogic.sendGetRecommendReward(id, LineupReward.COMPLETE),
    );
    const watch = item.getChild('btn_fighting');
    watch.showRedPoint(!isWatched && !(flags & LineupReward.WATCHED) && !isSeenToday(lineup.type));
    watch.offAll(this);
    watch.onClick(this, () => CampaginLogic.viewCommendReq(BattleType.COMBAT_TYPE_LINEUP, id));
    item.getChild('text_cost').text = rewards2
      ? TemplateReader.getLanguageById(REWARD_TEXT) + rewards2.split(':')[2]
      : '';
    const get = item.getChild('btn_get');
    get.visible = !!rewards2;
    drawStateButton(get, flags & LineupReward.WATCHED ? CLAIMED : isWatched ? CLAIMABLE : WAITING, { go: null }, () =>
      GuideMissionLogic.sendGetRecommendReward(id, LineupReward.WATCHED),
    );
  }

  private ShowLineUpHeroInfo(slot: UiComponent, hero: number): void {
    ComSlot.setComSlot(slot, `${ComSlot.HERO}:${hero}:0`, false)
      .setAngleMark(owns(hero) ? 0 : NOT_OWNED)
      .setOnClick(false);
    slot.offAll(this);
    slot.onClick(this, this.JumpHero, [hero]);
  }

  private JumpHero(hero: number): void {
    if (isHidden(hero)) prompt(NOT_THERE_YET_TEXT);
    else openPanel(PanelManageIdx.HERO_CAMP_UI, { type: 0, selectID: hero });
  }

  private drawPower(): void {
    const part = this.view.getChild('com_power');
    const steps = rowsOfType(POWER_STEPS);
    const taken = CharData.LineUp?.rewardId ?? 0;
    const next = taken ? steps.find(({ id }) => id === taken + 1) : steps[0];
    const step = next ?? steps.at(-1);
    const box = part.getChild('com_step');
    box.getChild('text_power_player').text = TemplateReader.getLanguageById2(
      TOP_FIVE_TEXT,
      ComFunConfig.frameValue2(CharData.ToFivePower),
    );
    box.getChild('text_power').text = ComFunConfig.frameValue2(step?.power ?? 0);
    fillRewards(box.getChild('lst_rewards'), step?.rewards);
    const status = !next ? CLAIMED : CharData.ToFivePower >= next.power ? CLAIMABLE : WAITING;
    drawStateButton(box.getChild('btn_rewards'), status, { go: null }, GuideMissionLogic.sendGetTopFivePowerReward);

    const areas = getContrastInfo();
    const list = part.getChild('lst_contrast');
    list.setRenderer(this, (index: number, item: Area) => this.ShowContrastInfo(item, areas[index]));
    list.numItems = areas.length;
    this.setHelpRenderer();
  }

  private ShowContrastInfo(item: Area, { name, value, Max, go }: BStrongerClass): void {
    const { text, color } = gradeOf(value, Max);
    item.getChild('title').text = `${TemplateReader.getLanguageById(name)}:`;
    const bar = item.getChild('bar_item');
    [bar.max, bar.value] = [Max, Math.min(value, Max)];
    item.getChild('text_tips').text = TemplateReader.getLanguageById(text);
    item.getChild('text_tips').color = color;
    item.getChild('btn_jump').offAll(this);
    item.getChild('btn_jump').onClick(this, () => go(this));
  }

  private setHelpRenderer(): void {
    const advice = rowsOfType(ADVICE_ROWS).flatMap(({ title2, title3, title4 }) => {
      const texts = splitPlaces(title4, '|');
      return splitPlaces(title3, '|').map((answer, at) => ({ title: `${title2} ${answer}`, text: texts[at] ?? '' }));
    });
    const help = this.view.getChild('com_power').getChild('com_help').getChild('lst_help');
    help.setRenderer(this, (index: number, item: UiOf<'Welfare/GettingStronger.com_power.com_help.lst_help_item'>) => {
      item.getChild('title').text = advice[index].title;
      item.getChild('text_tips').text = advice[index].text;
    });
    help.numItems = advice.length;
  }
}
