/*
 * Renders the admin screen where ticket settings are edited for the company, the branch and its
 * stations. The admin object feeds the editor hook, whose load goes to AdminScreen, and the loaded
 * cards come back through the child function. The scopes below receive the same editor and cards,
 * so they share one set of drafts, one notice and one running action.
 */
import { AdminScreen, BACK_TO_MENU } from "#src/identity/screens/admin/AdminScreen.tsx";
import { EmptyCard } from "#src/identity/screens/admin/EmptyCard.tsx";
import { useAdminScreen } from "#src/identity/screens/admin/useAdminScreen.ts";
import { Card } from "#src/ui/display/Card.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import { Muted, Text } from "#src/ui/display/Text.tsx";
import { PRINTER_STATION_LABELS } from "../../rules/printers/printerRules.ts";
import { PinnedNotice } from "../PinnedNotice.tsx";
import { LogoPanel } from "./LogoPanel.tsx";
import { ScopeEditor } from "./ScopeEditor.tsx";
import { BranchTools, StationTest } from "./ScopeTools.tsx";
import type { TicketCards } from "./scopeCards.ts";
import { type TicketEditor, useTicketEditor } from "./useTicketEditor.ts";

/**
 * The empty text goes with a tablet that has no branch: the editor then reports an "empty" state
 * in place of its load.
 */
const TEXTS = {
  loading: "Cargando configuración",
  empty: "Vincula esta tablet para configurar los tickets.",
  error: "No se pudo cargar",
  offline:
    "Este módulo necesita internet: la configuración de tickets se lee y se guarda en el servidor. Conéctate y vuelve a intentar.",
};

export function TicketSettingsScreen() {
  const admin = useAdminScreen({ emptyUntilReady: true, cancelPinOnBlur: true });
  // The editor takes its branch, its API access and the organization's id from the admin object,
  // so this hook has to come second.
  const editor = useTicketEditor(admin);
  return (
    <AdminScreen
      admin={admin}
      load={editor.load}
      title="Tickets"
      subtitle="Qué imprimen la comanda y el recibo"
      back={BACK_TO_MENU}
      texts={TEXTS}
    >
      {(cards) => <Scopes editor={editor} cards={cards} />}
    </AdminScreen>
  );
}

/**
 * Lays the scopes out from the widest to the narrowest. The pinned notice stands above them all
 * because whichever scope acts reports through the one editor.notice.
 */
function Scopes(props: { editor: TicketEditor; cards: TicketCards }) {
  const { editor, cards } = props;
  // The branch may be absent from the admin's list; the suffix is then empty and the titles read
  // just "Sucursal" and "Estaciones". With a branch named Centro they read "Sucursal · Centro" and
  // "Estaciones · Centro".
  const ofBranch = editor.branch ? ` · ${editor.branch.name}` : "";
  return (
    <>
      <Card gap={6}>
        <Text color="ink2">
          Lo que no personalizas se hereda: la sucursal y las estaciones toman lo de la empresa, y la empresa
          toma lo de siempre. Si no cambias nada, los tickets salen igual que hoy.
        </Text>
        <Muted>Los acentos y la ñ se imprimen sin acento.</Muted>
      </Card>
      <PinnedNotice notice={editor.notice} />
      <ScopeEditor
        {...props}
        card={cards.organization}
        title="Empresa"
        subtitle="Comanda y recibo de todas las sucursales"
      >
        <LogoPanel {...props} />
      </ScopeEditor>
      <ScopeEditor
        {...props}
        card={cards.branch}
        title={`Sucursal${ofBranch}`}
        subtitle="Recibo y cuenta de la sucursal de este equipo"
      >
        <BranchTools {...props} card={cards.branch} />
      </ScopeEditor>
      <Section title={`Estaciones${ofBranch}`} gap={14}>
        {cards.stations.length === 0 && (
          <EmptyCard message="Esta sucursal no tiene estaciones. Créalas en el módulo Estaciones." />
        )}
        {cards.stations.map((card) => (
          <ScopeEditor
            {...props}
            key={card.key}
            card={card}
            title={card.name}
            subtitle={PRINTER_STATION_LABELS[card.station]}
          >
            <StationTest {...props} card={card} />
          </ScopeEditor>
        ))}
      </Section>
    </>
  );
}
