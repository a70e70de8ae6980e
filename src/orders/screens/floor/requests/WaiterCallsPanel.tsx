/*
 * Draws the waiter calls as cards, each with its buttons and, once somebody has taken it, a line
 * telling when. Nothing is kept here: the list, the error and the busy call come in as props, and
 * a press hands the call's id back through onClaim or onAcknowledge. Whether the signed-in user
 * holds a call decides its highlight, its wording and its first button.
 */
import type { WaiterCall } from "#src/customers/rules/tableRequests.ts";
import { formatTime } from "#src/lib/dates.ts";
import { Muted } from "#src/ui/display/Text.tsx";
import { describeWaiterCall } from "../../../rules/floor/realtimeActivity.ts";
import { ActivityButton, ActivityCard, ActivityPanel } from "./ActivityPanel.tsx";

interface WaiterCallsPanelProps {
  calls: readonly WaiterCall[];
  error: string | null;
  busyCallId: string | null;
  currentUserId: string | null;
  onClaim(callId: string): unknown;
  onAcknowledge(callId: string): unknown;
}

export function WaiterCallsPanel(props: WaiterCallsPanelProps) {
  const { calls, error, busyCallId, currentUserId, onClaim, onAcknowledge } = props;
  return (
    <ActivityPanel
      title="Llamadas de mesa"
      summary={calls.length > 0 ? `${calls.length} pendientes` : "Sin llamadas pendientes"}
      icon="bell"
      tone="warning"
      error={error}
      items={calls}
      currentUserId={currentUserId}
    >
      {(call, bucket) => {
        // One id marks the call being answered, so the buttons of the other cards don't turn busy
        // with it.
        const busy = call.id === busyCallId;
        // With nobody signed in, a call whose claimedByUserId is null would match without the null
        // check and read as "Tomada por ti".
        const claimedByMe = currentUserId !== null && call.claimedByUserId === currentUserId;
        // A call held by a colleague still offers "Tomar", so it can change hands. On the user's
        // own call an empty span takes that button's place, and "Atendido" stays the second child.
        // Without a signed-in user neither is drawn.
        const actions = (
          <>
            {currentUserId && claimedByMe && <span />}
            {currentUserId && !claimedByMe && (
              <ActivityButton
                label="Tomar"
                variant="secondary"
                busy={busy}
                onPress={() => onClaim(call.id)}
              />
            )}
            <ActivityButton
              label="Atendido"
              variant="ink"
              busy={busy}
              onPress={() => onAcknowledge(call.id)}
            />
          </>
        );
        return (
          <ActivityCard
            key={call.id}
            request={call}
            bucket={bucket}
            width={266}
            highlighted={claimedByMe}
            actions={actions}
          >
            <Muted color="ink2" lines={2}>
              {describeWaiterCall(call)}
            </Muted>
            {call.claimedAt && (
              <Muted size={11.5} weight={600} color={claimedByMe ? "brandTx" : undefined}>
                {`${claimedByMe ? "Tomada por ti" : "Tomada"} - ${formatTime(call.claimedAt)}`}
              </Muted>
            )}
          </ActivityCard>
        );
      }}
    </ActivityPanel>
  );
}
