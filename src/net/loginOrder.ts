/** Features prepare themselves for a new login in this order; others that registered follow. */
export const LOGIN_HOOKS = [
  'MailLogic', 'LegionLogic', 'InstanceWJSLLogic', 'ActivitySignLogic', 'WorldMapLogic', 'InstanceYXYZLogic', 'ActivityLogic',
  'InstanceDFDJLogic', 'InstanceDWLogic', 'InstanceGWLRLogic', 'ShopLogic', 'TaskLogic', 'InstanceJDZYLogic', 'TaxesLogic', 'RechargeLogic',
  'PubLogic', 'ArenaLogic', 'TacticalLogic', 'GodOfWarLogic', 'InstanceYXSLLogic', 'InstanceBZLLLogic', 'ReputationLogic',
  'PlayerHeadFrameLogic', 'DynastyLogic', 'ChatLogic', 'ActivityGetBackLogic', 'InstanceXBLogic', 'PlayerLogic', 'ActivityArrowLogic',
  'AuctionLogic', 'VipLogic', 'ServerMissionLogic', 'ActivityDailyGiftLogic', 'ActivityRecruitSubLogic', 'ChallengeTaskLogic',
  'PantheonLogic', 'MilitaryLogic', 'EscortLogic', 'WorldBossLogic', 'InnLogic', 'WMap_City', 'HeroData', 'VipData', 'InstanceZSXYLogic',
  'CrossServerLogic', 'FBInteriorLogic', 'PalaceLogic', 'HBuffLogic', 'EscortData', 'TriggerGiftLogic', 'ActivityPrivilegeLogic', 'CityData',
  'AuctionData', 'PlayerGroupsLogic', 'CustomerServiceLogic', 'TimeAxisLogic', 'FourServerWarLogic',
];

/** They forget the player and the server in this order when the login scene is entered; others that registered follow. */
export const RESET_HOOKS = [
  'WorldMap', 'ActivitySignLogic', 'WorldMapData', 'CharData', 'BuildData', 'SmithyData', 'ChatLogic', 'TechLogic', 'BagData', 'CampData',
  'HeroData', 'ArenaData', 'EquipData', 'MailLogic', 'LegionLogic', 'ResouMapLogic', 'ResouMapData', 'InstanceWJSLLogic', 'WorldMapLogic',
  'InstanceYXYZLogic', 'InstanceDFDJLogic', 'InstanceDWLogic', 'InstanceGWLRLogic', 'InstanceJDZYLogic', 'ActivityLogic', 'LegionBossData',
  'LegionBossLogic', 'CityData', 'TaskLogic', 'ActivityPrivilegeLogic', 'ShopLogic', 'HeroLogic', 'WorldBossData', 'GuideWeak',
  'CommonLabelController', 'TriggerGiftLogic', 'TriggerShopLogic', 'TaxesLogic', 'RechargeLogic', 'ArenaLogic', 'InstanceYXSLLogic',
  'GodOfWarLogic', 'InstanceBZLLLogic', 'PubLogic', 'InnLogic', 'AuctionLogic', 'PictureBookLogic', 'MessageBox', 'PlayerGroupsData',
  'ReputationLogic', 'LegionData', 'PlayerHeadFrameLogic', 'DynastyLogic', 'MinisterLogic', 'ActivityGetBackLogic', 'BuffLogic',
  'PopPanelLogic', 'PropertySLogic', 'PlayerLogic', 'ActivityArrowLogic', 'InstanceXBLogic', 'NpcCounterattackLogic',
  'ActivityCultivateLogic', 'TempleLogic', 'ChallengeTaskLogic', 'VipLogic', 'ServerMissionLogic', 'ActivityDailyGiftLogic',
  'ActivityRecruitSubLogic', 'FunctionMissionData', 'PlayerGroupsLogic', 'PalaceData', 'PantheonLogic', 'PantheonData', 'MilitaryLogic',
  'EscortLogic', 'EscortData', 'TempleArtifactLogic', 'WorldBossLogic', 'VipData', 'FBInteriorLogic', 'InstanceZSXYLogic',
  'ActivityHeroCoupleData', 'CrossServerLogic', 'CrossSettlementLogic', 'HBuffLogic', 'ActivityPayEveryDayLogic', 'ManorLogic',
  'GodHeroLogic', 'CustomerServiceLogic', 'TimeAxisLogic', 'FourServerWarLogic',
];

/** Runs the hooks in that order. One that fails does not keep the others from running. */
export function runHooks(order: readonly string[], hooks: ReadonlyMap<string, () => void>, failed: (name: string, error: unknown) => void): void {
  // Unlisted names in the order of their registration, which a `Map` keeps. Filtering out the
  // listed names stops their hooks from running twice. The array is complete before the first hook
  // runs, so an unlisted hook that registers during the run is not part of it.
  const rest = [...hooks.keys()].filter((name) => !order.includes(name));
  // With the order A, B and hooks registered as C, B, the names are A, B, C: A has no hook and is
  // passed over, B runs, then C.
  for (const name of [...order, ...rest]) {
    // The `try` stands inside the loop, so an error ends one hook's turn and not the run. It
    // catches synchronous errors only: nothing awaits a hook, so a promise that rejects later does
    // not arrive in `catch`.
    try {
      // A listed name without a registered hook is skipped silently. The hook is called without an
      // object, so it must not rely on `this` unless it is bound.
      hooks.get(name)?.();
    } catch (error) {
      // Whatever the hook changed before it failed stays changed. `failed` must not throw, because
      // nothing here would catch that and the remaining hooks would not run.
      failed(name, error);
    }
  }
}
