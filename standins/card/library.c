/* The six functions of the card library. Each passes its call to the stand-in that listens on SOCKET_PATH: texts divided
 * by tabs and ended by a NUL, both ways. */
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#define CRASH -9999

static int line = -1;
static char message[32768];

/* Sends `message`, leaves the reply in it, and answers the number that it begins with. */
static int ask(void) {
  if (line < 0) {
    struct sockaddr_un address = {.sun_family = AF_UNIX, .sun_path = SOCKET_PATH};
    line = socket(AF_UNIX, SOCK_STREAM, 0);
    if (connect(line, (struct sockaddr *)&address, sizeof address) != 0) _exit(1);
  }
  if (write(line, message, strlen(message) + 1) < 0) _exit(1);
  size_t length = 0;
  do {
    ssize_t count = read(line, message + length, sizeof message - length);
    if (count <= 0) _exit(1);
    length += count;
  } while (message[length - 1] != '\0');
  if (atoi(message) == CRASH) _exit(139);
  return atoi(message);
}

#define ASK(...) (snprintf(message, sizeof message, __VA_ARGS__), ask())

int ConfiguraIntSiTefInterativoEx(char *address, char *store, char *terminal, char *reserved, char *parameters) {
  return ASK("Configura\t%s\t%s\t%s\t%s", address, store, terminal, parameters);
}

int IniciaFuncaoSiTefInterativo(int function, char *value, char *coupon, char *date, char *time, char *who, char *more) {
  return ASK("Inicia\t%d\t%s\t%s\t%s", function, value, coupon, more);
}

int ContinuaFuncaoSiTefInterativo(int *command, long *type, short *least, short *most, char *buffer, int size, int next) {
  int code = ASK("Continua\t%.*s\t%d", size, buffer, next);
  char *rest = strchr(message, '\t');
  *command = strtol(rest + 1, &rest, 10);
  *type = strtol(rest + 1, &rest, 10);
  /* As C does: one NUL, and the rest of the buffer stays. */
  snprintf(buffer, size, "%s", rest + 1);
  return code;
}

void FinalizaFuncaoSiTefInterativo(int confirm, char *coupon, char *date, char *time, char *more) {
  ASK("Finaliza\t%d\t%s", confirm, coupon);
}

int KeepAlivePinPad(void) { return ASK("KeepAlive"); }

void EscreveMensagemPermanentePinPad(char *text) { ASK("Escreve\t%s", text); }
