import { Text } from '../../core/texts';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { num } from '../../core/num';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiObject } from '../../engine/ui/UiObject';
import { Proto, type Reply } from '../../proto/Proto';
import { QF_Window } from '../framework/QF_Window';
import { ComHero } from './ComHero';
import { CommonTeamViewData } from './CommonTeamViewData';
import { CommonTeamViewMemberData } from './CommonTeamViewMemberData';

type TowerReply = Reply<'ProtoCampaign_CampaignTowerForeverInstanceReq'>;

const PLACES = 5;
/** Buttons that challenge the team, as the tower numbers them in `TOWER_BATTLE`. */
enum ChallengeButton {
  FIRST = 4,
  SECOND,
}
const UNKNOWN_LEVEL = 99;

/**
 * Shows the team of an opponent: its owner and up to five heroes, with buttons to challenge it. The buttons send an
 * event to the window that has opened this one.
 */
export class CommonTeamView extends QF_Window<'Common/Win2_TeamView'> {
  private team = new CommonTeamViewData();
  /** Where the opponent stands in the tower; null if he does not. `challenge` sends this to the tower's window. */
  private placeInTower: { layer: number; position: number } | null = null;
  private heads: { dispose(): void }[] = [];

  constructor() {
    super('Common/Win2_TeamView');
    const list = this.view.getChild('lst_team');
    list.touchable = false;
    list.itemRenderer = (index, cell) => this.drawMember(this.team.aryMember[index], cell);
  }

  /** Shows the opponent's team. If `record` has no heroes, they come later with the server's reply. */
  override onDisplay(record: CommonTeamViewData): boolean {
    super.onDisplay(record);
    const { layer, position, battleType } = record;
    this.placeInTower = battleType === BattleType.COMBAT_TYPE_TOWER ? { layer, position } : null;
    // A player who returns to the window sees the same team as before.
    if (!record.isBack()) this.team = copyTeam(record);

    // Each target says whom the player fights if he taps the button. A button without a target does nothing.
    const { btn4Obj: firstTarget, btn5Obj: secondTarget, btnName, nShowBtnSelect: buttonsPage } = record;
    const { view } = this;
    if (buttonsPage >= 0) view.setPage('showbtn', buttonsPage);
    // `btnName` belongs to the first button only if this button does something.
    const customTitle = firstTarget ? btnName : '';
    view.getChild('btn_challenge').title = customTitle || TemplateReader.getLanguageById(Text.FIGHT);
    this.setTarget(view.getChild('btn_challenge'), firstTarget, ChallengeButton.FIRST);
    this.setTarget(view.getChild('btn_challenge2'), secondTarget, ChallengeButton.SECOND);

    this.fill();
    // Wait for the server's team only if the record has no heroes. Otherwise a late reply about the previous opponent
    // would replace this team. The event contains only the team from the reply, which `onMsg` accepts with `[]`.
    if (!record.aryMember.length)
      GameEventManager.onMsg(Proto.API.ProtoCampaign_CampaignTowerForeverInstanceReq, this, this.onTowerTeam, []);
    return true;
  }

  /** Sets what a button sends with its event. A button without data does nothing. */
  private setTarget(button: UiObject, target: unknown, which: ChallengeButton): void {
    button.offClick(this, this.challenge);
    if (target) button.onClick(this, this.challenge, [target, which]);
  }

  /** Shows the opponent and his heroes. Without known heroes, all places are empty. */
  private fill(): void {
    const { team, view } = this;
    this.dropHeads();
    view.getChild('lst_team').numItems = team.aryMember.length || PLACES;
    view.getChild('text_name').text = team.nPlayerName;
    view.getChild('text_lv').text = TemplateReader.getLanguageById(Text.LEVEL_WORD) + team.nPlayerLv;
    view.getChild('Com_pt').getChild('text_power').text = ComFunConfig.frameValue2(team.nMaxPower);
  }

  /** Shows a hero of the team, or an empty place. */
  private drawMember(member: CommonTeamViewMemberData | undefined, cell: UiComponent): void {
    const isEmpty = !member;
    cell.setPage('is_show', isEmpty);
    if (isEmpty) {
      ComHero.clearSlot(cell);
      return;
    }
    const portrait = ComHero.create({
      com: cell,
      heroData: {
        id: member.nHeroID,
        lv: member.nHeroLv,
        star: member.nHeroStar,
        itArmy: member.nArmyID,
        potential: member.potential,
      },
    });
    this.heads.push(portrait);
  }

  /** Tells the window that has opened this one that the player challenges the team. */
  private challenge(target: unknown, button: ChallengeButton): void {
    // Only the arena listens to the first event, and only the tower to the second one.
    GameEventManager.event(GameEventType.ARENA_BATTLE, [target]);
    if (this.placeInTower) GameEventManager.event(GameEventType.TOWER_BATTLE, { ...this.placeInTower, type: button });
  }

  /** Shows the team that the server has sent for a level of the tower. */
  private onTowerTeam(reply: TowerReply['towerForeverObj']): void {
    if (!reply) return;
    const team = new CommonTeamViewData();
    team.nPlayerName = reply.name ?? '';
    team.nPlayerLv = reply.level ?? 0;
    team.nMaxPower = num(reply.power);
    team.aryMember = (reply.heroInfo ?? []).map((hero) =>
      Object.assign(new CommonTeamViewMemberData(), {
        nHeroID: hero.id,
        nHeroLv: hero.level || UNKNOWN_LEVEL,
        nHeroStar: hero.star,
        nArmyID: hero.soldierId,
      }),
    );
    this.team = team;
    this.fill();
  }

  override onHide(): void {
    super.onHide();
    this.dropHeads();
    for (const name of ['btn_challenge', 'btn_challenge2'] as const)
      this.view.getChild(name).offClick(this, this.challenge);
  }

  private dropHeads(): void {
    for (const head of this.heads.splice(0)) head.dispose();
  }
}

function copyTeam(record: CommonTeamViewData): CommonTeamViewData {
  const copy = Object.assign(new CommonTeamViewData(), record);
  copy.aryMember = record.aryMember.map((member) => ({ ...member }));
  return copy;
}
