import { revivalCost } from '../../citywar/rules';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { itemName } from '../../core/names';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { ComHero } from '../../ui/widgets/ComHero';
import { QF_Window } from '../../ui/framework/QF_Window';
import { HeroData } from '../heroes/HeroData';
import { HeroTeamLogic } from './HeroTeamLogic';
import type { HeroTeamRebirth_TeamData, HeroTeamRebirthData } from './HeroTeamRebirthData';

const TEAM_TEXT = 501112;
const REVIVED_TEXT = 501051;
const NO_TEAMS_TEXT = 108079;
/** Pages of a hero's cell. */
const REVIVABLE_PAGE = 3;
const AT_LIMIT_PAGE = 8;

/**
 * Window to revive the player's defeated teams in a city war. The VIP level says how often a team can be revived. A tap
 * on a team chooses it (`toggleTeam`). Two buttons revive the chosen teams or all of them (`revive`).
 */
export class HeroTeamRebirth extends QF_Window<'HeroTeam/RebirthPanel'> {
  private readonly costItem = numberSetting(Setting.REVIVE_ITEM);
  private teams: HeroTeamRebirth_TeamData[] = [];
  private readonly chosenTeams = new Set<HeroTeamRebirth_TeamData>();

  constructor() {
    super('HeroTeam/RebirthPanel');
    const list = this.view.getChild('lst_hero');
    list.setVirtual();
    list.setRenderer(this, this.drawTeam);
    this.view
      .getChild('btn_rebirth')
      .onClick(this, () => this.revive(this.teams.filter((team) => this.chosenTeams.has(team))));
    this.view.getChild('btn_rebirthall').onClick(this, this.reviveAll);
  }

  override onDisplay(record: HeroTeamRebirthData): boolean {
    super.onDisplay(record);
    this.teams = ComFunConfig.CopyObject(record.aryTeam);
    this.chosenTeams.clear();
    this.refresh();
    return true;
  }

  protected override belongingsChanged(): void {
    this.refresh();
  }

  /** Shows the defeated teams and what the revival of the chosen ones costs. */
  private refresh(): void {
    const { view } = this;
    view.getChild('lst_hero').numItems = this.teams.length;
    const costOfChosen = this.costOf([...this.chosenTeams]);
    const ownedItems = ManageBasis.classes.BagData.inst.getItemNum(this.costItem);
    const costLabel = view.getChild('lab_cost');
    costLabel.icon = ResConfig.getUItemIconUrl(this.costItem);
    costLabel.title = ComFunConfig.frameColorCurrAndNeed(ownedItems, costOfChosen);
    view.getChild('btn_rebirth').enabled = this.chosenTeams.size > 0 && ownedItems >= costOfChosen;
    view.getChild('btn_rebirthall').enabled = ownedItems >= this.costOfAll;
  }

  /** Shows a defeated team with its heroes. A tap chooses it for revival, or no longer chooses it. */
  private drawTeam(index: number, row: UiOf<'HeroTeam/RebirthPanel.lst_hero_item'>): void {
    const team = this.teams[index];
    const selectButton = row.getChild('btn_select');
    // The texts of the numerals have consecutive ids.
    const number = TemplateReader.getLanguageById((GameDataConfig.CHINA_NUM[0] + index) as TextId);
    selectButton.title = TemplateReader.getLanguageById(TEAM_TEXT, [number]);
    selectButton.selected = this.chosenTeams.has(team);
    const list = row.getChild('lst_team');
    list.itemRenderer = (i: number, cell: UiOf<'HeroTeam/candidate'>) => {
      const heroData = HeroData.getHeroById(team.aryHeroID[i]);
      if (!heroData) return;
      ComHero.create({ com: cell, heroData });
      cell.setPage('status', canBeRevived(team) ? REVIVABLE_PAGE : AT_LIMIT_PAGE);
      cell.getChild('text_teamid').text = TemplateReader.getLanguageById(REVIVED_TEXT, [team.nRebirthValue]);
    };
    list.numItems = team.aryHeroID.length;
    row.offAll(this);
    row.onSwitch(this, this.toggleTeam, [team]);
  }

  private toggleTeam(team: HeroTeamRebirth_TeamData): void {
    if (!canBeRevived(team)) prompt(Text.NO_REVIVALS_LEFT);
    else if (!this.chosenTeams.delete(team)) this.chosenTeams.add(team);
    this.refresh();
  }

  /** Revives all teams that were not revived too often, after a question that names the cost. */
  private reviveAll(): void {
    const cost = this.costOfAll;
    if (!cost) {
      prompt(NO_TEAMS_TEXT);
      return;
    }
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      content: TemplateReader.getLanguageById(Text.REVIVE_ALL, [cost, itemName(this.costItem)]),
      PanelId: this.panelID,
      okHandler: Callback.of(null, () => {
        // The teams may have changed while the question was open.
        const teams = this.teams.filter(canBeRevived);
        if (teams.length) this.revive(teams);
        else prompt(NO_TEAMS_TEXT);
      }),
    });
  }

  /** Revives teams in the city war for which this window was opened, and closes the windows. */
  private revive(teams: readonly HeroTeamRebirth_TeamData[]): void {
    if (!teams.length) return;
    // All teams are in the war for the same city.
    const { nCityID } = teams[teams.length - 1];
    const teamIds = teams.map((team) => team.nTeamID);
    HeroTeamLogic.sendRebirth('', nCityID, teamIds);
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.HERO_TEAM_REBIRTH_WND);
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.HERO_TEAM_WND);
  }

  private costOf(teams: readonly HeroTeamRebirth_TeamData[]): number {
    return teams.reduce((sum, team) => sum + rebirthCost(team), 0);
  }

  private get costOfAll(): number {
    return this.costOf(this.teams.filter(canBeRevived));
  }
}

/** Whether the team was not yet revived as often as the player's VIP level allows. */
export const canBeRevived = (team: HeroTeamRebirth_TeamData): boolean => team.nRebirthValue < team.nMaxRebirthValue;

function rebirthCost(team: HeroTeamRebirth_TeamData): number {
  return revivalCost(TemplateReader.getGameConfig(Setting.REVIVAL_PRICES), team.nRebirthValue, team.aryHeroID.length);
}
