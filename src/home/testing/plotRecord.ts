/** Record of a plot with its building, as the server sends it. */
export const plotRecord = (manorId: number, buildId: number, level = 1, more = {}) => ({
  playerUid: 7n,
  manorId,
  buildId,
  level,
  upgradeEndTime: 0n,
  upgradeQueue: 0,
  foodSilverLastAcqTime: 0n,
  totalProduceTime: 0n,
  addProsperity: 0n,
  acqResourceNum: 0,
  ...more,
});
