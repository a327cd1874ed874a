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
const REVIVABLE_PAGE = 3;
const AT_LIMIT_PAGE = 8;

export const canBeRevived = (team: HeroTeamRebirth_TeamData): boolean => team.nRebirthValue < team.nMaxRebirthValue;

function rebirthCost(team: HeroTeamRebirth_TeamData): number {
  return revivalCost(TemplateReader.getGameConfig(Setting.REVIVAL_PRICES), team.nRebirthValue, team.aryHeroID.length);
}

/** Window to revive the player's defeated teams in a city war. */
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

  private costOf(teams: readonly HeroTeamRebirth_TeamData[]): number {
    return teams.reduce((sum, team) => sum + rebirthCost(team), 0);
  }

  private get costOfAll(): number {
    return this.costOf(this.teams.filter(canBeRevived));
  }

  private refresh(): void {
    const { view } = this;
    view.getChild('lst_hero').numItems = this.teams.length;
    const need = this.costOf([...this.chosenTeams]);
    const held = ManageBasis.classes.BagData.inst.getItemNum(this.costItem);
    const cost = view.getChild('lab_cost');
    cost.icon = ResConfig.getUItemIconUrl(this.costItem);
    cost.title = ComFunConfig.frameColorCurrAndNeed(held, need);
    view.getChild('btn_rebirth').enabled = this.chosenTeams.size > 0 && held >= need;
    view.getChild('btn_rebirthall').enabled = held >= this.costOfAll;
  }

  private drawTeam(index: number, row: UiOf<'HeroTeam/RebirthPanel.lst_hero_item'>): void {
    const team = this.teams[index];
    const select = row.getChild('btn_select');
    select.title = TemplateReader.getLanguageById(TEAM_TEXT, [
      TemplateReader.getLanguageById((GameDataConfig.CHINA_NUM[0] + index) as TextId),
    ]);
    select.selected = this.chosenTeams.has(team);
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

  private reviveAll(): void {
    const need = this.costOfAll;
    if (!need) {
      prompt(NO_TEAMS_TEXT);
      return;
    }
    const item = itemName(this.costItem);
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      content: TemplateReader.getLanguageById(Text.REVIVE_ALL, [need, item]),
      PanelId: this.panelID,
      okHandler: Callback.of(null, () => {
        const teams = this.teams.filter(canBeRevived);
        if (teams.length) this.revive(teams);
        else prompt(NO_TEAMS_TEXT);
      }),
    });
  }

  private revive(teams: readonly HeroTeamRebirth_TeamData[]): void {
    if (!teams.length) return;
    HeroTeamLogic.sendRebirth(
      '',
      teams[teams.length - 1].nCityID,
      teams.map((team) => team.nTeamID),
    );
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.HERO_TEAM_REBIRTH_WND);
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.HERO_TEAM_WND);
  }
}
