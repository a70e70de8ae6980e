import { LoadView } from "#src/ui/display/StatePanel.tsx";
import { useLoad } from "#src/ui/hooks/useLoad.ts";
import { useRouteParams } from "#src/ui/navigation/screenHooks.ts";
import { openVisit } from "./openVisit.ts";
import { Storefront } from "./Storefront.tsx";

/** The customer's side of an ordering link. It needs no staff session and no local database. */
export function PublicOrderingScreen() {
  const { token = "" } = useRouteParams();
  const opening = useLoad(() => openVisit(token), [token], {
    fallbackError: "No se pudo cargar el menu.",
    onFocus: false,
    resetOnChange: true,
  });
  return (
    <LoadView state={opening.state} loadingTitle="Cargando menu" errorTitle="No pudimos abrir este enlace">
      {(visit) => <Storefront key={visit.token} visit={visit} />}
    </LoadView>
  );
}
