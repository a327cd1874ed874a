/** Layers of panels, from bottom to top. */
export enum PanelManageLayer {
  MAINUI = 1,
  PANELLAYER,
  POPUPLAYER,
  NOTICELAYER,
  MSAGBOXLAYER,
  GUIDELAYER,
  TOPLAYER,
  DEBUGLAYER,
}
