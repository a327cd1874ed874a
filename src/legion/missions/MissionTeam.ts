import { text } from '../../core/languageText';
import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { Text, type TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiButton } from '../../engine/ui/UiButton';
import type { UiOf } from '../../engine/ui/UiComponent';
import { heroCandidates } from '../../hero/teams/heroCandidates';
import { HeroData } from '../../hero/heroes/HeroData';
import { LegionData } from '../LegionData';
import { LegionLogic } from '../LegionLogic';
import type { LegionMission_PersonItem } from '../LegionMission_Person';
import { fillMarkedRewards, PERFECT_OWN_MARK } from '../markedRewards';
import { heroesForWishes, wishesOf, missionsPerDay } from '../personMissions';
import { showOwnHero } from './ownHeroSlot';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { WishPage } from './missionRules';

/** Reasons why no hero can meet a wish now, for example "{wish} (hero away)". */
const WHY_NOT_TEXTS: Partial<Record<WishPage, TextId>> = {
  [WishPage.NO_SUCH_HERO]: 601659,
  [WishPage.HERO_AWAY]: 601660,
};
const TOO_FEW_TEXT = 601642;
const WISHES_OPEN_TEXT = 601666;
const HEROES_TEXT = 601641;

/**
 * The chosen mission with its wishes, and the heroes that the player selects for it. Wishes are conditions for the perfect
 * reward. `sendTeam` sends the heroes.
 */
export class MissionTeam {
  private mission: LegionMission_PersonItem | null = null;
  /** Ids of the selected heroes. */
  private team: number[] = [];

  constructor(private readonly view: UiOf<'Common/com_OwnTask.com_task'>) {
    view.getChild('lis_question').setRenderer(this, this.drawWish);
    view.getChild('lis_hero').setRenderer(this, this.drawPlace);
    view.getChild('btn_one').onClick(this, this.selectBestTeam);
    view.getChild('btn_go').onClick(this, () => this.sendTeam());
  }

  private get missions() {
    return LegionData.inst.m_pLegionMission_Person;
  }

  /** Shows a mission. The selected heroes stay while it is the same one. Without a mission, hides this part of the page. */
  show(mission: LegionMission_PersonItem | null): void {
    if (mission?.id !== this.mission?.id) this.removeAll();
    this.mission = mission;
    this.drawTask();
  }

  /** Deselects all heroes. The caller redraws with `show`. */
  removeAll(): void {
    this.team = [];
  }

  /** Shows the wishes and rewards of the chosen mission, and the heroes that the player has selected for it. */
  private drawTask(): void {
    const { view: task, mission } = this;
    task.visible = !!mission;
    if (!mission) return;
    const { name, rewards, rewards_perfect: perfect, num: neededHeroes } = mission.row;
    task.getChild('text_title').text = name;
    task.getChild('lis_question').numItems = wishesOf(mission, this.team).length;
    // The rewards for a perfect mission come first and are marked.
    fillMarkedRewards(task.getChild('lis_reward1'), [perfect, rewards].filter(Boolean).join(','), {
      perfect,
      mark: PERFECT_OWN_MARK,
    });

    task.getChild('lis_hero').numItems = neededHeroes;
    const teamSize = ComFunConfig.frameColorCurrAndNeed(this.team.length, neededHeroes);
    task.getChild('text_title2').text = text(HEROES_TEXT, teamSize);
  }

  /** Shows a wish, which is a condition for the perfect reward, and why the player has no hero to meet it. */
  private drawWish(index: number, item: UiOf<'Common/mission_wish'>): void {
    const { text: description } = wishesOf(this.mission!, this.team)[index];
    const page = this.wishPage(index);
    item.setPage('c_state', page);
    const whyNotText = WHY_NOT_TEXTS[page];
    item.getChild('text_message').text = whyNotText ? text(whyNotText, description) : description;
  }

  /** Whether the selected heroes meet a wish. If not, whether other heroes of the player could. */
  private wishPage(index: number): WishPage {
    const isMetBy = (heroIds: number[]) => wishesOf(this.mission!, heroIds)[index].isMet;
    if (isMetBy(this.team)) return WishPage.MET;
    const ownHeroes = Object.values(HeroData.getHero());
    if (!isMetBy(ownHeroes.map(({ id }) => id))) return WishPage.NO_SUCH_HERO;
    const heroesThere = ownHeroes.filter(({ uid }) => !this.missions.aryUseHeroUID.includes(uid));
    return isMetBy(heroesThere.map(({ id }) => id)) ? WishPage.OPEN : WishPage.HERO_AWAY;
  }

  /** Shows a place in the team. A tap removes its hero; at an empty place it opens the selection of heroes. */
  private drawPlace(index: number, item: UiButton<'Common/mission_place'>): void {
    const hero = this.team[index];
    const isEmpty = !hero;
    item.setPage('c_add', isEmpty);
    if (hero) showOwnHero(item.getChild('slot'), hero);
    item.offAll(this);
    item.onSwitch(this, () => {
      if (!hero) {
        this.chooseTeam();
        return;
      }
      this.team.splice(index, 1);
      this.drawTask();
    });
  }

  /** Selects the heroes for the chosen mission: first those that meet a wish, then the strongest. */
  private selectBestTeam(): void {
    const { mission, missions } = this;
    const strongestFirst = Object.values(HeroData.getHero())
      .filter(({ uid }) => !missions.aryUseHeroUID.includes(uid))
      .sort((a, b) => b.strength - a.strength);
    const wishedHeroes = heroesForWishes(mission!, strongestFirst);
    const allHeroes = new Set([...wishedHeroes, ...strongestFirst.map(({ id }) => id)]);
    this.team = [...allHeroes].slice(0, mission!.row.num);
    if (this.team.length < mission!.row.num) prompt(TOO_FEW_TEXT);
    this.drawTask();
  }

  /** Opens the window in which the player selects the heroes for the chosen mission. */
  private chooseTeam(): void {
    const { num: neededHeroes } = this.mission!.row;
    const takeTeam = (uids: readonly (number | string)[]) => {
      // Empty places have the uid 0.
      const heroUids = uids.map(Number).filter((uid) => uid > 0);
      this.team = heroUids.map((uid) => HeroData.HeroUidToId(uid)).slice(0, neededHeroes);
      this.drawTask();
    };
    openPanel(P.HERO_TEAM_WND, {
      nFormationID: BattleType.COMBAT_TYPE_LEGION_TASK,
      nCombatBtnLangId: Text.CONFIRM_CHOICE,
      // The mission's wishes as conditions for heroes.
      strBan: this.mission!.getDemand(),
      nSpecifiedHeroValue: neededHeroes,
      strSpecifiedDefaultHero: this.team.join(','),
      // All heroes are allowed, except for those who are on other missions.
      aryHero: heroCandidates('', this.missions.aryUseHeroUID.map(String)),
      // `false`: the callback can run several times.
      hCallback: Callback.of(this, takeTeam, [], false),
    });
  }

  /** Sends the selected heroes on the chosen mission. If they don't meet all its wishes, the player confirms first. */
  private sendTeam({ acceptsOpenWishes = false } = {}): void {
    const { mission, missions } = this;
    if (!mission) return;
    if (missions.completeValue >= missionsPerDay()) prompt(Text.NO_MISSION_LEFT);
    else if (this.team.length < mission.row.num) prompt(TOO_FEW_TEXT);
    else if (!acceptsOpenWishes && !wishesOf(mission, this.team).every(({ isMet }) => isMet))
      openPanel(P.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        content: text(WISHES_OPEN_TEXT),
        okHandler: Callback.of(this, () => this.sendTeam({ acceptsOpenWishes: true })),
      });
    else {
      const uids = this.team.map((id) => HeroData.getHeroById(id)?.uid);
      LegionLogic.sendDispatcherMission(mission.id, uids.join(','));
    }
  }
}
