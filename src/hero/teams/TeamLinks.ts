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

/** Shows how many links the edited team has (skills that trigger skills of other heroes), and announces new links. */
export class TeamLinks {
  private links: readonly Link[] = [];
  /** Number of active links by country. */
  private m_mapCountryLinkValue = new Map<number, number>();
  /** Number of active links when the short text was last shown. */
  private m_nLineEffect = 0;

  constructor(private readonly view: UiOf<'HeroTeam/HeroTeam'>) {
    view.getChild('btn_assist').onClick(this, () => openPanel(PanelManageIdx.HERO_LINK, { aryHero: this.links }));
  }

  clear(): void {
    this.m_nLineEffect = 0;
    this.m_mapCountryLinkValue.clear();
    this.stopTip();
    for (const name of ['ani_up', 'ani_down']) this.view.getChild('btn_assist').findTransition(name)?.stop(false);
  }

  /** Updates the number of links and announces the links of heroes who have just joined. */
  updateLink(board: readonly (HeroDataClass | null)[], joined: readonly number[]): void {
    this.links = BattleViewLogic.getFallBuffList(board.map((heroData) => ({ heroData })));
    const { PanelManage } = ManageBasis;
    if (PanelManage.IsPanelShow(PanelManageIdx.HERO_LINK))
      PanelManage.getPanelById(PanelManageIdx.HERO_LINK, false)?.show(this.links);
    const active = this.links.filter(isActive);
    const before = this.m_mapCountryLinkValue;
    const now = new Map<number, number>();
    for (const { heroA } of active) now.set(heroA.country, (now.get(heroA.country) ?? 0) + 1);
    this.m_mapCountryLinkValue = now;
    const showCount = () => this.showCount(active.length);
    if (!joined.length) {
      if (active.length < this.m_nLineEffect) this.stopTip();
      showCount();
      return;
    }
    if (
      GameLocalStorage.getItem(BRIEF_TIPS) === '1' ||
      (SysGameConfig.GUIDE_ONGOING && SysGameConfig.GUIDE_CURSTEPID > LAST_STEP_WITH_LINKS)
    ) {
      this.m_nLineEffect = active.length;
      this.showShortText(
        [...now]
          .map(([country, count]) => [country, count - (before.get(country) ?? 0)] as const)
          .filter(([, more]) => more > 0),
        showCount,
      );
      return;
    }
    const aryHero = active.filter(({ heroA, heroB }) => joined.includes(heroA.id) || joined.includes(heroB.id));
    if (aryHero.length)
      openPanel(PanelManageIdx.HERO_TEAM_LINK_EFFECT, { aryHero, cHandler: Callback.of(null, showCount) });
    else showCount();
  }

  private showCount(count: number): void {
    const button = this.view.getChild('btn_assist');
    const before = Number(button.getChild('text_num').text) || 0;
    button.getChild('text_num').text = String(count);
    if (count !== before) button.playTransition(count > before ? 'ani_up' : 'ani_down');
  }

  /**
   * Shows a short text with the number of new links by country. The text then moves to the button with the total
   * number.
   */
  private showShortText(gained: readonly (readonly [country: number, more: number])[], arrived: () => void): void {
    this.stopTip();
    if (!gained.length) {
      arrived();
      return;
    }
    const tip = this.view.getChild('Com_FloatText');
    const from = this.view.getChild('point_text');
    const to = this.view.getChild('btn_assist').getChild('text_num').localToStage();
    tip.setXY(from.x, from.y);
    tip.setScale(1, 1);
    tip.alpha = 1;
    tip.visible = true;
    const list = tip.getChild('list_ShowFloat');
    list.itemRenderer = (index, line) =>
      (line.getChild('title').text = TemplateReader.getLanguageById2(
        GAINED_LINKS_TEXT,
        HeroData.getCountry(gained[index][0]).text,
        gained[index][1],
      ));
    list.numItems = gained.length;
    const target = this.view.stageToLocal(to.x, to.y);
    tip.playTransition(
      'ani_tips',
      Callback.of(null, () => {
        Tween.to(
          tip,
          { ...target, scaleX: 0.2, scaleY: 0.2, alpha: 0 },
          TIP_FLIGHT_MS,
          Ease.sineIn,
          Callback.of(null, () => {
            tip.visible = false;
            arrived();
          }),
        );
      }),
    );
  }

  private stopTip(): void {
    const tip = this.view.getChild('Com_FloatText');
    tip.findTransition('ani_tips')?.stop(false);
    Tween.clearAll(tip);
    tip.visible = false;
  }
}
