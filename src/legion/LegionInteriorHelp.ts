import { explain } from '../core/explain';
import { Setting } from '../core/settings';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { prompt } from '../core/prompt';
import { TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import type { UiOf } from '../engine/ui/UiComponent';
import { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import { QF_Window } from '../ui/framework/QF_Window';
import { LegionData } from './LegionData';
import { type LegionInteriorHelpData, textForProject } from './LegionInteriorData';
import { LegionLogic } from './LegionLogic';

const HELP_TEXT = 9900125;
const SAVES_TEXT = 601270;
const HELPED_TEXTS = { build: 601109, upgrade: 601107, research: 601108 } as const;
const HELPED_ALL_TEXT = 601110;
const SEVERAL_TEXT = 601271;

/** Building and research projects of other members, which the player can speed up. */
export class LegionInteriorHelp extends QF_Window<'Legion/LegionInteriorHelp'> {
  constructor() {
    super('Legion/LegionInteriorHelp');
    const { view } = this;
    // "type:item:count": the merit that a player can earn by helping in one day.
    const [, item, mostMerit] = TemplateReader.getGameConfig(Setting.HELP_MERIT).split(':').map(Number);
    view.getChild('bar_gongxun').max = mostMerit;
    view.getChild('icon').url = ComFunConfig.getIconUrl(item);
    view.getChild('btn_help').onClick(this, () => explain(HELP_TEXT, view.getChild('btn_help')));
    view.getChild('btn_auto_help').onClick(this, this.helpAll);
    view.getChild('list_content').setRenderer(this, this.drawRequest);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.view.getTransition('ani_reset').play();
    this.update();
    GameEventManager.on(GameEventType.LEGION_INTERIOR_HELP_UPDATE, this, this.helpGiven);
    return true;
  }

  /** Lists the requests for help, and shows the merit that the player has earned by helping today. */
  update(): void {
    const { view, requests } = this;
    const bar = view.getChild('bar_gongxun');
    bar.value = LegionData.inst.m_sLegionInteriorData.m_nHelpGongxun;
    bar.text = `${bar.value}/${bar.max}`;
    view.getChild('list_content').numItems = requests.length;
    view.setPage('nodata', !requests.length);
    view.getChild('btn_auto_help').visible = requests.length > 0 && canHelpAll();
  }

  /**
   * After the player has helped with the last request, the window closes as soon as the gained merit has been shown. A
   * window opened without requests stays open.
   */
  private helpGiven(): void {
    const { view } = this;
    // List and bar still show the state before the help.
    const hadRequests = view.getChild('list_content').numItems > 0;
    const meritBefore = view.getChild('bar_gongxun').value;
    this.update();
    const gainedMerit = LegionData.inst.m_sLegionInteriorData.m_nHelpGongxun - meritBefore;
    const closeAfterLastRequest = () => {
      if (hadRequests && !this.requests.length) this.closeInterface();
    };
    // The animation of an earlier gain closes the window at its end.
    const isMeritShown = view.getTransition('ani_num').playing;
    if (gainedMerit > 0) this.showMerit(gainedMerit, closeAfterLastRequest);
    else if (!isMeritShown) closeAfterLastRequest();
  }

  private showMerit(gainedMerit: number, whenShown: () => void): void {
    this.view.getChild('text_num').text = `+${gainedMerit}`;
    this.view.getTransition('ani_num').play(Callback.of(this, whenShown));
  }

  /** Draws a member's request: his project, and the seconds that the player's help saves. */
  private drawRequest(index: number, item: UiOf<'Legion/LegionInteriorHelp.list_content_item'>): void {
    const request = this.requests[index];
    PlayerHeadFrameLogic.showHeadOf(item.getChild('com_userhead'), request.m_strPlayerHead);
    item.getChild('text_name').text = request.m_strPlayerName;
    item.getChild('text_des').text = request.m_strDes;
    item.getChild('text_time').text = TemplateReader.getLanguageById2(SAVES_TEXT, request.m_nHelpTime);
    // If the player has the button that helps all members at once, the rows have no buttons.
    item.setPage('c_state', canHelpAll());
    const button = item.getChild('btn_help');
    button.offAll(this);
    button.onClick(this, () => helpOne(request));
  }

  private helpAll(): void {
    const { requests } = this;
    const names = [...new Set(requests.map(({ m_strPlayerName }) => m_strPlayerName))].join(', ');
    const whom = requests.length > 1 ? TemplateReader.getLanguageById(SEVERAL_TEXT) : names;
    LegionLogic.sendInteriorHelp(
      requests.map(({ m_nHelpID }) => m_nHelpID),
      Callback.of(null, () => prompt(HELPED_ALL_TEXT, whom)),
    );
  }

  private get requests(): LegionInteriorHelpData[] {
    return LegionData.inst.m_sLegionInteriorData.m_aryHelp;
  }
}

/** Whether the player's level has unlocked the button that helps all members at once. */
const canHelpAll = () => FunctionManage.inst.IsOpen(FunctionManageIdx.LEGION_AUTO_HELP);

function helpOne(request: LegionInteriorHelpData): void {
  const { m_nHelpID, m_strPlayerName, m_nHelpTime: savedSeconds, projectName } = request;
  const text = textForProject(request, HELPED_TEXTS);
  LegionLogic.sendInteriorHelp(
    [m_nHelpID],
    Callback.of(null, () => prompt(text, m_strPlayerName, projectName, savedSeconds)),
  );
}
