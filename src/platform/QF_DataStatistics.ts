export class QF_DataStatistics {
  OpenPanel(_panelId: number, _name: string): void {}

  ClosePanel(_panelId: number, _name: string): void {}

  ChangeLv(): void {}

  RoleLevelUpUpload(): void {}
}
