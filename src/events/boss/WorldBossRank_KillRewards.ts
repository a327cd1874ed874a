/*
 * Shows what a kill is worth and, once the fight has ended, who made it. `onDisplay` picks the
 * outcome page and passes an existing killer to `showKiller`, which fills in what is already known
 * and requests the heroes. The reply reaches `showTeam`, which stores them in `heroes` and sets
 * the length of the list, so that `drawHero` can read them by index. `onHide` empties that list
 * again.
 */
import { PlayerGroupsLogic } from '../../citywar/PlayerGroupsLogic';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { num } from '../../core/num';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { Proto, type Reply } from '../../proto/Proto';
import { sendViewHeroInfo } from '../../social/viewBelongings';
import { Page } from '../../ui/framework/Page';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { BossState, WorldBossData, WorldBossInfo } from '../WorldBossData';

const DAMAGE_TEXT = 912038;
/** End of the fight. The values are those of the UI controller `c_status`. */
enum Outcome {
  NOT_YET,
  KILLED,
  GOT_AWAY,
}

/** The player who has killed the boss, his heroes, and his rewards. */
export class WorldBossRank_KillRewards extends Page<'AcEvent/com_tab_killRewards'> {
  private heroes: Reply<'ProtoGroups_GroupsGetHeroInfoReq'>['heroInfos'] = [];

  constructor() {
    super('AcEvent/com_tab_killRewards');
    const { view } = this;
    view.getChild('lst_hero').setRenderer(this, this.drawHero);
    view.getChild('com_playerhead').onClick(this, () => {
      // The killer is looked up at the moment of the tap, because there may be none yet when the
      // page is created. Without one, the tap does nothing.
      const { killer } = this;
      if (killer) openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid: num(killer.playerUid) });
    });
  }

  private get killer() {
    return WorldBossData.inst.worldBossInfo?.winPlayerany ?? null;
  }

  /** Shows the rewards for killing the boss and, after the fight, the player who has killed him. */
  override onDisplay(): boolean {
    super.onDisplay();
    const { killer } = this;
    const { killRewards, worldBossStatuInfo } = WorldBossData.inst;
    // Relies on the numeric order of `BossState`: each state above `FIGHTS` counts as ended. Until
    // then page 0 is shown, whatever `killer` holds; afterwards a killer gives page 1, and no
    // killer gives page 2.
    const isOver = worldBossStatuInfo.state > BossState.FIGHTS;
    const outcomeAfterFight = killer ? Outcome.KILLED : Outcome.GOT_AWAY;
    this.view.setPage('c_status', isOver ? outcomeAfterFight : Outcome.NOT_YET);
    fillRewards(this.view.getChild('lst_rewards'), killRewards);
    if (isOver && killer) this.showKiller(killer);
    return true;
  }

  /** Shows the killer's portrait, name and damage. His heroes are requested, and shown when the reply arrives. */
  private showKiller(killer: NonNullable<WorldBossInfo['winPlayerany']>): void {
    const { view } = this;
    PlayerHeadFrameLogic.showHeadOf(view.getChild('com_playerhead'), killer.headFrame);
    view.getChild('text_name').text = killer.name;
    view.getChild('text_damage').text = TemplateReader.getLanguageById2(
      DAMAGE_TEXT,
      ComFunConfig.frameValue(num(killer.totalDamage)),
    );
    // The power is known only from the reply, so it stays hidden until `showTeam` fills it in,
    // rather than showing the value of an earlier display.
    view.getChild('com_power').visible = false;
    // Registered before the request goes out, so that the handler is in place when the reply
    // comes.
    GameEventManager.onMsg(Proto.API.ProtoGroups_GroupsGetHeroInfoReq, this, this.showTeam);
    // The hero ids travel as one string: 11 and 12 become '11,12'.
    PlayerGroupsLogic.sendGroupsGetHeroInfo(
      num(killer.playerUid),
      killer.heroInfo.map(({ uid }) => String(uid)).join(','),
    );
  }

  private showTeam({ heroInfos, groupPower }: Reply<'ProtoGroups_GroupsGetHeroInfoReq'>): void {
    // Must be set before `numItems`, since `drawHero` reads its hero from here.
    this.heroes = heroInfos;
    const power = this.view.getChild('com_power');
    power.visible = true;
    power.getChild('text_power').text = ComFunConfig.frameValue2(num(groupPower));
    this.view.getChild('lst_hero').numItems = heroInfos.length;
  }

  /** Shows a hero of the killer's team. A tap opens that hero's details. */
  private drawHero(index: number, slot: UiComponent): void {
    const { heroId, lv, quality, star, heroUid } = this.heroes[index];
    ComSlot.createEx(slot, { type: ComSlot.HERO, itemID: heroId, itemValue: lv, heroRank: quality, star });
    slot.offAll(this);
    slot.onClick(this, () => sendViewHeroInfo({ playerUID: num(this.killer?.playerUid ?? 0n), heroUID: num(heroUid) }));
  }

  override onHide(): void {
    super.onHide();
    // Clears the team, so that the next display does not begin with the old heroes while its own
    // request is under way.
    this.heroes = [];
    this.view.getChild('lst_hero').numItems = 0;
  }
}
