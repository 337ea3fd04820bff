#include "platform/core/errors.h"
#include "platform/values/money.h"

#include "print.h"

#include <gmock/gmock.h>
#include <QList>
#include <QScopedValueRollback>

using namespace testing;

namespace {

struct Shown {
    int error;
    QString object, procedure;
    int line;
};

struct Errors : Test {
    QList<Shown> shown;
    QList<Answer> answers; // given one after the other
    QScopedValueRollback<decltype(reportError)> reporter{
        reportError, [this](const Error &error, const Where &where, int line) {
            shown.append({error.number, where.object, where.procedure, line});
            return answers.isEmpty() ? Answer::Leave : answers.takeFirst();
        }};
};

int failures = 0, calls = 0;

int open(At at = {}) // a platform call that fails a few times
{
    return resumable(at, [] {
        ++calls;
        if (failures-- > 0)
            fail(70);
        return 7;
    });
}

struct frmPick {
    int result = -1;
    bool closed = false;

    int pickOpen(int)
    try {
        const OnError report;
        result = open();
        result += inner();
        return result;
    }
    catch (const Leave &) {
        closed = true;
        return 0;
    }

    int inner() { return open() * 10; }

    template<class T> QList<T> *pickList()
    try {
        const OnError report;
        open();
        return nullptr;
    }
    catch (const Leave &) {
        return nullptr;
    }
};

int freeProcedure()
try {
    const OnError rule{[](int error) { return error == 70 ? Answer::Next : Answer::Report; }};
    return open();
}
catch (const Leave &) {
    return -1;
}

int noTail()
{
    const OnError report;
    return open();
}

void withTail()
try {
    const OnError report;
    noTail();
}
catch (const Leave &) {
}

}

TEST_F(Errors, AgainRepeatsJustTheFailingCall)
{
    failures = 2, calls = 0;
    answers = {Answer::Retry, Answer::Retry};
    frmPick form;
    EXPECT_EQ(form.pickOpen(1), 77);
    EXPECT_EQ(calls, 4);
    ASSERT_EQ(shown.size(), 2);
    EXPECT_EQ(shown[0].error, 70);
    EXPECT_EQ(shown[0].object, "frmPick");
    EXPECT_EQ(shown[0].procedure, "pickOpen");
    EXPECT_GT(shown[0].line, 0);
}

TEST_F(Errors, GoingOnGivesTheEmptyValueAndLeavingReachesTheTail)
{
    frmPick form;
    failures = 1;
    answers = {Answer::Next};
    EXPECT_EQ(form.pickOpen(1), 70);
    EXPECT_FALSE(form.closed);

    for (Answer answer : {Answer::Leave, Answer::Stop}) {
        form = {};
        failures = 1;
        answers = {answer};
        EXPECT_EQ(form.pickOpen(1), 0);
        EXPECT_EQ(form.result, -1);
        EXPECT_TRUE(form.closed);
    }
}

TEST_F(Errors, TheInnermostRuleAnswersAndItsCallerAfterIt)
{
    failures = 1;
    EXPECT_EQ(freeProcedure(), 0);
    EXPECT_TRUE(shown.isEmpty());

    const OnError outer{Answer::Throw};
    failures = 1;
    EXPECT_THROW(open(), Error);
    {
        const OnError skip{Answer::Next};
        failures = 1;
        EXPECT_EQ(open(), 0);
    }
    failures = 1;
    EXPECT_THROW(open(), Error);
}

// A rule that itself meets an error asks the procedure outside, not itself.
TEST_F(Errors, AFailureInsideARuleGoesToTheOuterRule)
{
    const OnError outer{Answer::Next};
    int asked = 0;
    const OnError rule{[&](int) {
        ++asked;
        failures = 1;
        open();
        return Answer::Next;
    }};
    failures = 1;
    EXPECT_EQ(open(), 0);
    EXPECT_EQ(asked, 1);
}

TEST_F(Errors, StepsAreRepeatedTogetherAndTriedBranches)
{
    const OnError report;
    int steps = 0;
    failures = 1;
    answers = {Answer::Retry};
    EXPECT_EQ(step([&] {
                  ++steps;
                  return open();
              }),
              7);
    EXPECT_EQ(steps, 2);
    EXPECT_EQ(shown.size(), 1);

    failures = 1;
    EXPECT_EQ(tried([] { open(); }), 70);
    EXPECT_EQ(tried([] { open(); }), 0);
    EXPECT_EQ(shown.size(), 1);
}

TEST_F(Errors, ProceduresAreNamedAsTheirSourceNamesThem)
{
    frmPick form;
    failures = 1;
    form.pickList<int>();
    EXPECT_EQ(shown.last().object, "frmPick");
    EXPECT_EQ(shown.last().procedure, "pickList");

    const Where free = Where(std::source_location::current());
    EXPECT_EQ(free.procedure, "TestBody");
    const Where lambda = [] { return Where(std::source_location::current()); }();
    EXPECT_EQ(lambda.procedure, "TestBody");

    try {
        const OnError named{Answer::Report, Where("frmPick", "cmdOk_Click")};
        failures = 1;
        open();
        FAIL();
    }
    catch (const Leave &) {
    }
    EXPECT_EQ(shown.last().procedure, "cmdOk_Click");
}

TEST_F(Errors, AProcedureWithoutItsTailIsFound)
{
#ifndef NDEBUG
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    failures = 1;
    EXPECT_DEATH(withTail(), "noTail.*has an OnError");
#endif
    failures = 0;
    withTail();
}

// Work done while a Leave unwinds may have rules of its own.
TEST_F(Errors, ScopeGuardsMayUseRulesWhileLeaving)
{
    struct Guard {
        ~Guard() { freeProcedure(); }
    };
    const auto procedure = [] {
        try {
            const OnError report;
            const Guard guard;
            failures = 2;
            return open();
        }
        catch (const Leave &) {
            return -5;
        }
    };
    EXPECT_EQ(procedure(), -5);
}

TEST(ErrorTexts, AnUnknownNumberIsNamed)
{
    EXPECT_THAT(errorText(12345).toStdString(), HasSubstr("12345"));
}
