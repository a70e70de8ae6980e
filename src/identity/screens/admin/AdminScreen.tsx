import type { ComponentProps, ReactNode } from "react";
import { Notice } from "#src/ui/display/Notice.tsx";
import { HeaderAddButton, RefreshButton } from "#src/ui/headers/HeaderButtons.tsx";
import { ModuleHeader } from "#src/ui/headers/Headers.tsx";
import { Screen } from "#src/ui/layout/Screen.tsx";
import { goBackOr, router } from "#src/ui/navigation/router.ts";
import { AdminPinSheet } from "./AdminPinSheet.tsx";
import { type AdminStateTexts, AdminStateView } from "./AdminStateView.tsx";
import type { AdminLoad } from "./useAdminLoad.ts";
import type { Admin } from "./useAdminScreen.ts";

export interface AdminBack {
  label: string;
  onPress(): unknown;
  /** It leaves an inner view, so it also shows inside the hub's pane. */
  subView?: boolean;
}

const BACK_TO_MORE: AdminBack = { label: "Más", onPress: () => router.dismissTo("/(tabs)/more") };

/** For the screens that belong to the menu's administration. */
export const BACK_TO_MENU: AdminBack = { label: "Menú", onPress: () => goBackOr(router, "/admin-menu") };

interface AdminScreenProps<Data> {
  admin: Admin;
  load: AdminLoad<Data>;
  title: string;
  subtitle?: string;
  back?: AdminBack;
  /** The header's add button, offered once the data is there. */
  add?: ComponentProps<typeof HeaderAddButton>;
  /** Offers `add` to whoever passed the gate, whether or not the server has answered. */
  addWorksOffline?: boolean;
  texts: AdminStateTexts;
  /** What could not be loaded, when the rest could. */
  warning?: string;
  /** Stands above the content in every state. */
  banner?: ReactNode;
  /** Stands in place of the state views and the content, for a view that needs no data. */
  body?: ReactNode;
  /** They stay open, with what was typed, when a reload fails. */
  sheets?: ReactNode;
  plainPinSheet?: boolean;
  children(data: Data): ReactNode;
}

/** The page of every online administration module. */
export function AdminScreen<Data>(props: AdminScreenProps<Data>) {
  const { admin, load, title, subtitle = "Operación", back = BACK_TO_MORE, add, texts, children } = props;
  const { state } = load;
  const canAdd = props.addWorksOffline ? admin.access.status === "granted" : state.status === "ready";

  const actions = (
    <>
      <RefreshButton refreshing={load.refreshing} screenStatus={state.status} onPress={load.refresh} />
      {add && <HeaderAddButton {...add} absent={add.absent || !canAdd} />}
    </>
  );
  const header = (
    <ModuleHeader
      title={title}
      subtitle={subtitle}
      backLabel={back.label}
      onBack={back.onPress}
      subViewBack={back.subView}
      right={actions}
    />
  );
  const content = () =>
    state.status === "ready" ? (
      children(state.data)
    ) : (
      <AdminStateView state={state} texts={texts} onRetry={load.refresh} />
    );

  // Below the list, whose rows stay where they are when it comes.
  const notice = admin.notice && (
    <Notice tone="neutral" onDismiss={() => admin.setNotice("")}>
      {admin.notice}
    </Notice>
  );

  return (
    <Screen maxWidth="module" header={header} footer={notice}>
      <Notice tone="warning">{props.warning}</Notice>
      {props.banner}
      {props.body || content()}
      {props.sheets}
      {admin.pinPrompt.visible && <AdminPinSheet prompt={admin.pinPrompt} plain={props.plainPinSheet} />}
    </Screen>
  );
}
