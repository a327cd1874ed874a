import { BattleViewLogic } from '../../battle/view/BattleViewLogic';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { Ease } from '../../engine/Ease';
import { Tween } from '../../engine/Tween';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../heroes/HeroData';
import type { HeroDataClass } from '../heroes/HeroDataClass';
import { BRIEF_TIPS } from './HeroTeamLinkEffect';
import { isActive, type Link } from './linkGroups';

const GAINED_LINKS_TEXT = 110130;
/** After this step of the tutorial, new links are shown only as a short text. */
const LAST_STEP_WITH_LINKS = 200;
const TIP_FLIGHT_MS = 350;

/** How many links the heroes of a country have gained. */
interface GainedLinks {
  country: number;
  count: number;
}

/**
 * Shows how many links the edited team has: skills that trigger skills of other heroes. `updateLink` is called after
 * each change of the team. It announces the links of new heroes in a window or as a short text, and then changes the
 * number on the button.
 */
export class TeamLinks {
  private links: readonly Link[] = [];
  /** Number of active links by country after the last change of the team. Shows which ones the next change adds. */
  private m_mapCountryLinkValue = new Map<number, number>();
  /** Number of all active links that the last short text belongs to. With fewer links, this text is outdated. */
  private m_nLineEffect = 0;

  constructor(private readonly view: UiOf<'HeroTeam/HeroTeam'>) {
    view.getChild('btn_assist').onClick(this, () => openPanel(PanelManageIdx.HERO_LINK, { aryHero: this.links }));
  }

  /** Forgets the previous team, and stops what still moves. */
  clear(): void {
    this.m_nLineEffect = 0;
    this.m_mapCountryLinkValue.clear();
    this.stopTip();
    for (const name of ['ani_up', 'ani_down']) this.view.getChild('btn_assist').findTransition(name)?.stop(false);
  }

  /**
   * Updates the links after a change of the team: their number, and the window that lists them if it is open. Links of
   * heroes who have joined (`joinedIds`) are announced first.
   */
  updateLink(board: readonly (HeroDataClass | null)[], joinedIds: readonly number[]): void {
    this.links = BattleViewLogic.getFallBuffList(board.map((heroData) => ({ heroData })));
    const { PanelManage } = ManageBasis;
    // The window with all links stays open while the team changes.
    if (PanelManage.IsPanelShow(PanelManageIdx.HERO_LINK))
      PanelManage.getPanelById(PanelManageIdx.HERO_LINK, false)?.show(this.links);
    const activeLinks = this.links.filter(isActive);
    const previousCounts = this.m_mapCountryLinkValue;
    this.m_mapCountryLinkValue = countByCountry(activeLinks);

    if (joinedIds.length) {
      this.announceLinks(activeLinks, gainedLinks(previousCounts, this.m_mapCountryLinkValue), joinedIds);
      return;
    }
    // The short text may still announce links that the team has lost.
    const isTipOutdated = activeLinks.length < this.m_nLineEffect;
    if (isTipOutdated) this.stopTip();
    this.showTotal(activeLinks.length);
  }

  /**
   * Announces the links of the heroes who have just joined the team, as the player has chosen: in a short text, or in a
   * window. Then updates the total number.
   */
  private announceLinks(
    activeLinks: readonly Link[],
    newLinksByCountry: readonly GainedLinks[],
    joinedIds: readonly number[],
  ): void {
    const showNewTotal = () => {
      this.showTotal(activeLinks.length);
      if (newLinksByCountry.length) this.view.getChild('btn_assist').getChild('ani_light').playOnce();
    };
    if (wantsShortText()) {
      this.m_nLineEffect = activeLinks.length;
      this.showShortText(newLinksByCountry, showNewTotal);
      return;
    }
    const linksOfJoined = activeLinks.filter(
      ({ heroA, heroB }) => joinedIds.includes(heroA.id) || joinedIds.includes(heroB.id),
    );
    if (linksOfJoined.length)
      openPanel(PanelManageIdx.HERO_TEAM_LINK_EFFECT, {
        aryHero: linksOfJoined,
        cHandler: Callback.of(null, showNewTotal),
      });
    else showNewTotal();
  }

  /** Shows the total number of links on the button. A change is animated. */
  private showTotal(count: number): void {
    const button = this.view.getChild('btn_assist');
    const previousCount = Number(button.getChild('text_num').text) || 0;
    button.getChild('text_num').text = String(count);
    if (count !== previousCount) button.playTransition(count > previousCount ? 'ani_up' : 'ani_down');
  }

  /**
   * Shows a short text with the number of new links (skills that trigger each other) of each country. The text then
   * moves to the button with the total number, and `onArrival` updates this number.
   */
  private showShortText(newLinks: readonly GainedLinks[], onArrival: () => void): void {
    this.stopTip();
    if (!newLinks.length) {
      onArrival();
      return;
    }
    const tip = this.view.getChild('Com_FloatText');
    const start = this.view.getChild('point_text');
    tip.setXY(start.x, start.y);
    tip.setScale(1, 1);
    tip.alpha = 1;
    tip.visible = true;
    const list = tip.getChild('list_ShowFloat');
    list.itemRenderer = (index, line) => {
      const { country, count } = newLinks[index];
      const { text: countryText } = HeroData.getCountry(country);
      line.getChild('title').text = TemplateReader.getLanguageById2(GAINED_LINKS_TEXT, countryText, count);
    };
    list.numItems = newLinks.length;

    // After its animation the text flies to the total number, becomes smaller and disappears there.
    const total = this.view.getChild('btn_assist').getChild('text_num').localToStage();
    const end = { ...this.view.stageToLocal(total.x, total.y), scaleX: 0.2, scaleY: 0.2, alpha: 0 };
    const hideTip = () => {
      tip.visible = false;
      onArrival();
    };
    const flyAway = () => Tween.to(tip, end, TIP_FLIGHT_MS, Ease.sineIn, Callback.of(null, hideTip));
    tip.playTransition('ani_tips', Callback.of(null, flyAway));
  }

  /** Removes the short text. Its `onArrival` is not called: the caller updates the total number. */
  private stopTip(): void {
    const tip = this.view.getChild('Com_FloatText');
    tip.findTransition('ani_tips')?.stop(false);
    Tween.clearAll(tip);
    tip.visible = false;
  }
}

/** Whether new links appear as a short text, not in a window: the player's choice, and that of the later tutorial. */
function wantsShortText(): boolean {
  const isPastLinkTutorial = SysGameConfig.GUIDE_ONGOING && SysGameConfig.GUIDE_CURSTEPID > LAST_STEP_WITH_LINKS;
  return GameLocalStorage.getItem(BRIEF_TIPS) === '1' || isPastLinkTutorial;
}

/** Number of links by the country of their heroes. */
function countByCountry(links: readonly Link[]): Map<number, number> {
  const counts = new Map<number, number>();
  for (const { heroA } of links) counts.set(heroA.country, (counts.get(heroA.country) ?? 0) + 1);
  return counts;
}

/** How many more links each country has than before. Countries without new links are left out. */
function gainedLinks(before: ReadonlyMap<number, number>, now: ReadonlyMap<number, number>): GainedLinks[] {
  return [...now]
    .map(([country, count]) => ({ country, count: count - (before.get(country) ?? 0) }))
    .filter(({ count }) => count > 0);
}
