import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { buildingName } from '../core/names';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import { TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import { Proto, type Reply } from '../proto/Proto';
import { LegionData } from './LegionData';
import { LegionInteriorHelpData } from './LegionInteriorData';

// Help in the legion: members speed up each other's building and research projects, and earn merit by that.

const { API } = Proto;
const E = GameEventType;

const HELPED_TEXTS = { build: 601103, upgrade: 601104, research: 601105 } as const;

export function sendGetInteriorHelpInfo(): void {
  Requests.send(API.ProtoFaction_FactionGetHelpInfoReq);
}

/** Takes over the requests for help, and the merit that the player has earned by helping today. */
export function recvGetInteriorHelpInfo({ exploit, infos }: Reply<'ProtoFaction_FactionGetHelpInfoReq'>): void {
  Object.assign(LegionData.inst.m_sLegionInteriorData, {
    m_nHelpGongxun: exploit,
    m_aryHelp: infos.map((info) => new LegionInteriorHelpData(info)),
  });
  GameEventManager.event(E.LEGION_INTERIOR_HELP_UPDATE);
}

/** Speeds up projects of other members. `done` is called when the server has confirmed it. */
export function sendInteriorHelp(helpId: number[], done: Callback | null = null): void {
  Requests.send(API.ProtoFaction_FactionHelpReq, { helpId }, { once: helpId.join(), context: done });
}

/** Removes the requests with which the player has helped. */
export function recvInteriorHelp({ exploit, helpId: helpedIds }: Reply<'ProtoFaction_FactionHelpReq'>): void {
  const { m_sLegionInteriorData: affairs } = LegionData.inst;
  const done = Requests.answered as Callback | null | undefined;
  done?.run();
  affairs.m_nHelpGongxun = exploit;
  affairs.m_aryHelp = affairs.m_aryHelp.filter(({ m_nHelpID }) => !helpedIds.includes(m_nHelpID));
  GameEventManager.event(E.LEGION_INTERIOR_HELP_UPDATE);
}

/** Shows that other members have sped up a building or research project of the player. */
export function recvLegionHelpTip(tip: Reply<'ProtoFaction_FactionHelpTipReq'>): void {
  const { buildId, techId, buildLv, time: savedSeconds } = tip;
  if (buildId) {
    const isNewBuilding = !buildLv;
    prompt(isNewBuilding ? HELPED_TEXTS.build : HELPED_TEXTS.upgrade, savedSeconds, buildingName(buildId));
  } else if (techId) {
    const technology = TemplateReader.getTemplateById(TemplateReader.TECH_TREE, techId);
    prompt(HELPED_TEXTS.research, savedSeconds, technology?.name);
  }
}
